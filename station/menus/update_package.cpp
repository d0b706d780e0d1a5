#include "station/menus/update_package.h"

#include <filesystem>

#include "platform/child_process.h"
#include "platform/machine.h"

namespace fs = std::filesystem;

namespace {

constexpr char SIGNED_PACKAGE[] = "update.tar.gz.gpg";
constexpr char UNSIGNED_PACKAGE[] = "update.tar.gz";
constexpr int STATION_SCRIPT_MS = 10 * 60 * 1000;

constexpr char TAKE_PACKAGE[] = R"(/bin/bash
NEKI=0;
while [ $NEKI -eq 0 ]; do
   lsof 2>/dev/null| grep {root}/ClientHome/temp/{package};
   NEKI=$?;
done;

rm -rf {root}/data/tmp/playboard_update;
mkdir -p {root}/data/tmp/playboard_update/;
cd {root}/data/tmp;
rm -rf playboard_update.tar.gz;
rm -rf *.tar.gz.gpg;
mv {root}/ClientHome/temp/{package} .;

)";

constexpr char CHECK_SIGNATURE[] =
    R"(sudo gpg --secret-keyring {root}/root/.gnupg/secring.gpg --keyring {root}/root/.gnupg/pubring.gpg --yes --batch --verify {package};
if [ $? -ne 0 ]; then
    echo "ERROR: Update signature is bad!!!";
    echo "Exiting...";
    date >> {root}/data/tmp/playboard_update_signature_error;
    cd /;
    exit 1;
fi;

sudo gpg --secret-keyring {root}/root/.gnupg/secring.gpg --keyring {root}/root/.gnupg/pubring.gpg --yes --batch -o playboard_update.tar.gz -d {package} ;

if [ $? -ne 0 ]; then
   date >> {root}/data/tmp/playboard_update_gpg_decompress_error;
   exit 2;
fi;

)";

constexpr char INSTALL[] = R"(tar -xzf {archive} -C {root}/data/tmp/playboard_update;
if [ $? -ne 0 ]; then
   date >> {root}/data/tmp/playboard_update_untar_error;
   exit 2;
fi;

cd {root}/data/tmp/playboard_update;
if [ ! -e install.sh ]; then
   cd *;
fi;

chown $(id -u) . ./install.sh;
chmod 700 ./install.sh;
./install.sh {address} || exit 3;
date>>{root}/data/tmp/playboard_update_install_success;

)";

void Fill(std::string& script, const std::string& name, const std::string& value) {
    for (size_t at = 0; (at = script.find(name, at)) != std::string::npos; at += value.size())
        script.replace(at, name.size(), value);
}

// A link could hand the master any file of this machine.
bool IsPackage(const fs::path& path) {
    std::error_code error;
    return fs::is_regular_file(fs::symlink_status(path, error));
}

bool Copy(const fs::path& package) {
    const fs::path copy = platform::InstalledPath("/tmp") / package.filename();
    std::error_code error;
    fs::remove(copy, error);  // it may be a link that somebody has laid there
    if (fs::copy_file(package, copy, error)) return true;
    fs::remove(copy, error);
    return false;
}

TFetchedPackage CopyFrom(const fs::path& folder, bool allowsUnsigned) {
    const bool isSigned = IsPackage(folder / SIGNED_PACKAGE);
    if (!isSigned && !allowsUnsigned) return {TFetchedPackage::NO_SIGNED_PACKAGE};
    const fs::path package = folder / (isSigned ? SIGNED_PACKAGE : UNSIGNED_PACKAGE);
    if (!IsPackage(package)) return {TFetchedPackage::NO_PACKAGE};
    return {Copy(package) ? TFetchedPackage::COPIED : TFetchedPackage::NOT_COPIED, isSigned};
}

}  // namespace

TFetchedPackage FetchUpdatePackage(platform::UsbStick& stick, const std::string& device,
                                   const std::string& mountPoint, bool allowsUnsigned) {
    const std::lock_guard alone(platform::UsbStick::InUse);
    const std::string ownScript = platform::InstalledPath("/RouletteFiles/client_update_from_USB.sh");
    if (platform::RunChild({ownScript}, STATION_SCRIPT_MS).ExitCode == 0)
        return {TFetchedPackage::DONE_BY_STATION};

    if (const int status = stick.Mount(device, mountPoint))
        return {TFetchedPackage::NOT_MOUNTED, false, status};
    const TFetchedPackage fetched = CopyFrom(mountPoint, allowsUnsigned);
    stick.Unmount(mountPoint);
    return fetched;
}

std::optional<std::string> InstallScript(bool isSigned, const std::string& stationAddress,
                                         const std::string& root) {
    if (stationAddress.empty() || stationAddress.find_first_not_of("0123456789.") != std::string::npos)
        return std::nullopt;
    std::string script = std::string(TAKE_PACKAGE) + (isSigned ? CHECK_SIGNATURE : "") + INSTALL;
    Fill(script, "{package}", isSigned ? SIGNED_PACKAGE : UNSIGNED_PACKAGE);
    Fill(script, "{archive}", isSigned ? "playboard_update.tar.gz" : UNSIGNED_PACKAGE);
    Fill(script, "{address}", stationAddress);
    Fill(script, "{root}", root);
    return script;
}
