#include "base/Errors.h"
#include "base/Formats.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <system_error>

namespace Kwy {

namespace {

[[noreturn]] void Fail(const char* operation, const std::string& path) {
    const int reason = errno;
    throw FileError(fmt::format("cannot {} \"{}\": {}", operation, path,
                                std::generic_category().message(reason)));
}

// An open file, closed at the end of the block.
class FileHandle {
public:
    FileHandle(const std::string& path, int flags, mode_t mode = 0)
        : handle(open(path.c_str(), flags | O_CLOEXEC, mode)) {}
    ~FileHandle() {
        if (handle >= 0)
            close(handle);
    }
    FileHandle(const FileHandle&) = delete;
    FileHandle& operator=(const FileHandle&) = delete;

    operator int() const { return handle; }

private:
    int handle;
};

bool WriteAndFlush(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR)
            return false;
        bytes.remove_prefix(std::size_t(std::max<ssize_t>(written, 0)));
    }
    return fsync(file) == 0;
}

} // namespace

bool IsPlainFileName(std::string_view name) {
    constexpr std::size_t MOST_BYTES = 200; // file systems allow 255; endings may be added
    return !name.empty() && name.size() <= MOST_BYTES && name != "." && name != ".." &&
           std::ranges::none_of(name, [](unsigned char character) {
               return character < 0x20 || character == 0x7F || character == '/' ||
                      character == '\\';
           });
}

std::string ReadFile(const std::string& path) {
    const FileHandle file(path, O_RDONLY);
    struct stat facts = {};
    if (file < 0 || fstat(file, &facts) != 0)
        Fail("read", path);
    // One byte more than the file had: if that stays empty, the end is reached. The file may have
    // grown since.
    std::string bytes(std::size_t(facts.st_size) + 1, '\0');
    std::size_t size = 0;
    while (true) {
        const ssize_t count = read(file, bytes.data() + size, bytes.size() - size);
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0)
            Fail("read", path);
        if (count == 0)
            break;
        size += std::size_t(count);
        if (size == bytes.size())
            bytes.resize(size * 2);
    }
    bytes.resize(size);
    return bytes;
}

void WriteFile(const std::string& path, std::string_view bytes, bool ownerOnly) {
    static std::atomic<unsigned> count = 0; // two threads may write the same file
    const std::string beside = fmt::format("{}.{}-{}.new", path, getpid(), count++);
    bool written = false;
    {
        const FileHandle file(beside, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW,
                              ownerOnly ? 0600 : 0666);
        if (file < 0)
            Fail("write", path);
        written = WriteAndFlush(file, bytes);
    }
    if (!written || std::rename(beside.c_str(), path.c_str()) != 0) {
        const int reason = errno;
        unlink(beside.c_str());
        errno = reason;
        Fail("write", path);
    }
    // The new name survives a power cut only once the folder is written, too.
    const std::size_t slash = path.rfind('/');
    const FileHandle folder(slash == std::string::npos ? "." : path.substr(0, slash + 1),
                            O_RDONLY | O_DIRECTORY);
    if (folder >= 0)
        fsync(folder);
}

} // namespace Kwy
