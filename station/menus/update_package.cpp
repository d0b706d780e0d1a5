#include "station/menus/update_package.h"

#include <stdlib.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <vector>

#include "platform/child_process.h"
#include "platform/machine.h"

namespace fs = std::filesystem;

namespace {

constexpr char SIGNED_PACKAGE[] = "update.tar.gz.gpg";
constexpr char UNSIGNED_PACKAGE[] = "update.tar.gz";
constexpr int STATION_SCRIPT_MS = 10 * 60 * 1000;

const std::string SHARED_FOLDER = "/ClientHome/temp";
constexpr char ANSWER[] = "answer";
constexpr char TAKEN_PACKAGE[] = "taken";

// A power cut leaves its package behind: the next one clears it away. An order that comes twice finds none,
// nor does one whose package the station takes back in that moment. The answer is a link that names it: for
// that there is room on a full disk too, and `try` tells such a disk from a damaged package.
constexpr char TAKE_PACKAGE[] = R"(umask 077
box={root}/ClientHome/temp/{folder}
home={root}/Wheelhost/update
work=
tell() {
    rm -rf "$work"
    date >>"$home/playboard_update_$1"
    ln -sfT "$1" "$box/answer"
    exit $2
}
try() {
    errors=$(LC_ALL=C "$@" 2>&1) && return
    [[ $errors =~ "No space left on device"|"Wrote only" ]] && tell disk_full 1
    return 1
}
try mkdir -p "$home" && cd "$home" || tell copy_error 1
exec 9>>lock
flock -w 300 9 || tell busy 4
rm -rf package.*
mv "$box/{package}" "$box/{taken}" || exit 1
try mktemp -d "$home/package.XXXXXX" && work=$errors && cd "$work" && try cp "$box/{taken}" {package} ||
    tell copy_error 1

)";

// The signer's key may also stand in the key ring that gpg used before version 2.1. By its exit code alone
// gpg takes a revoked key too.
constexpr char CHECK_SIGNATURE[] = R"(keys={root}/root/.gnupg
root=$([ $(id -u) = 0 ] || echo sudo)
gpg=($root gpg --homedir "$keys" --yes --batch)
$root test -e "$keys/pubring.gpg" && gpg+=(--keyring "$keys/pubring.gpg")
status=$("${gpg[@]}" --status-fd 1 --verify {package}) && [[ $status == *$'\n[GNUPG:] GOODSIG '* ]] ||
    tell signature_error 1
try "${gpg[@]}" -o {archive} -d {package} || tell gpg_decompress_error 2

)";

// What it installs others have to read.
constexpr char INSTALL[] = R"(umask 022
mkdir playboard_update
try tar -xzf {archive} -C playboard_update || tell untar_error 2
cd playboard_update
[ -e install.sh ] || cd *
chmod 700 ./install.sh
./install.sh {address} 9>&- || tell install_error 3
tell install_success 0
)";

constexpr TInstallAnswer ANSWERS[] = {
    {"install_success", true, "The USB Package is installed.", ""},
    {"signature_error", false, "Update signature is bad!!!", "The USB Package is not installed."},
    {"gpg_decompress_error", false, "The USB Package is damaged.", "It is not installed."},
    {"untar_error", false, "The USB Package is damaged.", "It is not installed."},
    {"install_error", false, "The USB Package could not install itself.", "A part of it may be installed."},
    {"copy_error", false, "The USB Package did not reach the master.", "It is not installed."},
    {"disk_full", false, "The master's disk is full.", "The USB Package is not installed."},
    {"busy", false, "Another update is still being installed.", "Please try again later."},
};

void Fill(std::string& script, const std::string& name, const std::string& value) {
    for (size_t at = 0; (at = script.find(name, at)) != std::string::npos; at += value.size())
        script.replace(at, name.size(), value);
}

// A link could hand the master any file of this machine.
bool IsPackage(const fs::path& path) {
    std::error_code error;
    return fs::is_regular_file(fs::symlink_status(path, error));
}

fs::path Shared(const std::string& folder = "") {
    return fs::path(platform::InstalledPath(SHARED_FOLDER)) / folder;
}

std::vector<std::string> FoldersOf(const std::string& station) {
    std::vector<std::string> folders;
    std::error_code error;
    for (fs::directory_iterator entry(Shared(), error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (name.rfind(station + "-", 0) == 0) folders.push_back(name);
    }
    return folders;
}

// Into a new folder, beside whatever another station leaves there. What this one left before is over.
std::string Share(const fs::path& package, const std::string& station) {
    for (const std::string& old : FoldersOf(station)) DropPackage(old);
    std::error_code error;
    fs::create_directories(Shared(), error);
    std::string folder = Shared(station + "-XXXXXX");
    if (!mkdtemp(folder.data())) return "";
    const std::string name = fs::path(folder).filename();
    fs::copy_file(package, Shared(name) / package.filename(), error);
    if (!error) return name;
    DropPackage(name);
    return "";
}

TFetchedPackage CopyFrom(const fs::path& stick, bool allowsUnsigned, const std::string& station) {
    const bool isSigned = IsPackage(stick / SIGNED_PACKAGE);
    if (!isSigned && !allowsUnsigned) return {TFetchedPackage::NO_SIGNED_PACKAGE};
    const fs::path package = stick / (isSigned ? SIGNED_PACKAGE : UNSIGNED_PACKAGE);
    if (!IsPackage(package)) return {TFetchedPackage::NO_PACKAGE};
    const std::string folder = Share(package, station);
    return {folder.empty() ? TFetchedPackage::NOT_COPIED : TFetchedPackage::COPIED, isSigned, 0, folder};
}

}  // namespace

TFetchedPackage FetchUpdatePackage(platform::UsbStick& stick, const std::string& device,
                                   const std::string& mountPoint, bool allowsUnsigned,
                                   const std::string& stationAddress) {
    const std::lock_guard alone(platform::UsbStick::InUse);
    const std::string ownScript = platform::InstalledPath("/RouletteFiles/client_update_from_USB.sh");
    if (platform::RunChild({ownScript}, STATION_SCRIPT_MS).ExitCode == 0)
        return {TFetchedPackage::DONE_BY_STATION};

    if (const int status = stick.Mount(device, mountPoint))
        return {TFetchedPackage::NOT_MOUNTED, false, status, ""};
    const TFetchedPackage fetched = CopyFrom(mountPoint, allowsUnsigned, stationAddress);
    stick.Unmount(mountPoint);
    return fetched;
}

std::optional<std::string> InstallScript(const TFetchedPackage& package, const std::string& stationAddress,
                                         const std::string& root) {
    if (stationAddress.empty() || stationAddress.find_first_not_of("0123456789.") != std::string::npos)
        return std::nullopt;
    std::string script = std::string(TAKE_PACKAGE) + (package.IsSigned ? CHECK_SIGNATURE : "") + INSTALL;
    Fill(script, "{package}", package.IsSigned ? SIGNED_PACKAGE : UNSIGNED_PACKAGE);
    Fill(script, "{archive}", package.IsSigned ? "playboard_update.tar.gz" : UNSIGNED_PACKAGE);
    Fill(script, "{taken}", TAKEN_PACKAGE);
    Fill(script, "{folder}", package.Folder);
    Fill(script, "{address}", stationAddress);
    Fill(script, "{root}", root);
    return script;
}

TPackageBefore PackageBeforeStart(const std::string& stationAddress) {
    const std::vector<std::string> folders = FoldersOf(stationAddress);
    if (folders.empty()) return {};
    const fs::path folder = Shared(folders.front());
    std::error_code error;
    for (const char* package : {SIGNED_PACKAGE, UNSIGNED_PACKAGE}) fs::remove(folder / package, error);
    const auto copied = fs::last_write_time(folder / TAKEN_PACKAGE, error);
    if (error) {  // an answer of the master's stays
        fs::create_symlink("copy_error", folder / ANSWER, error);
        return {folders.front()};
    }
    const auto age =
        std::chrono::duration_cast<std::chrono::milliseconds>(fs::file_time_type::clock::now() - copied);
    return {folders.front(), static_cast<uint32_t>(std::clamp<int64_t>(age.count(), 0, 3600 * 1000))};
}

const TInstallAnswer* TakeInstallAnswer(const std::string& folder) {
    std::error_code error;
    const std::string word = fs::read_symlink(Shared(folder) / ANSWER, error);
    for (const TInstallAnswer& answer : ANSWERS) {
        if (word != answer.Word) continue;
        DropPackage(folder);
        return &answer;
    }
    return nullptr;
}

void DropPackage(const std::string& folder) {
    std::error_code error;
    fs::remove_all(Shared(folder), error);
}
