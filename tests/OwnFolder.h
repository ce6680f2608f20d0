#pragma once

#include <filesystem>
#include <string>

#include <unistd.h>

namespace Kwy {

// While this lives, the process works in an empty folder of its own.
class OwnFolder {
public:
    OwnFolder() {
        std::filesystem::create_directories(folder);
        std::filesystem::current_path(folder);
    }
    ~OwnFolder() {
        std::filesystem::current_path(before);
        std::filesystem::remove_all(folder);
    }

private:
    const std::filesystem::path before = std::filesystem::current_path(),
                                folder = std::filesystem::temp_directory_path() /
                                         ("kwy-work-" + std::to_string(getpid()));
};

} // namespace Kwy
