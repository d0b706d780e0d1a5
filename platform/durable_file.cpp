#include "platform/durable_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

namespace platform {

namespace {

bool SyncFolderOf(const std::filesystem::path& file) {
    const int folder = open((file.parent_path() / ".").c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return false;
    const bool isSynced = fsync(folder) == 0;
    close(folder);
    return isSynced;
}

}  // namespace

bool ReplaceFile(const std::string& path, const std::string& content) {
    const std::string draft = path + ".new";
    FILE* file = std::fopen(draft.c_str(), "wbe");
    if (!file) return false;
    const bool isWritten = std::fwrite(content.data(), 1, content.size(), file) == content.size() &&
                           std::fflush(file) == 0 && fsync(fileno(file)) == 0;
    return std::fclose(file) == 0 && isWritten && std::rename(draft.c_str(), path.c_str()) == 0 &&
           SyncFolderOf(path);
}

}  // namespace platform
