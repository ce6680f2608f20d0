#include "app/Damages.h"

#include "app/Deeds.h"
#include "base/Formats.h"

#include <algorithm>

namespace Kwy {

const char* NameOf(Damage damage) {
    constexpr const char* NAMES[] = {"gone",
                                     "emptied",
                                     "cut in half",
                                     "a letter wrong at its start",
                                     "a letter wrong in its middle",
                                     "a letter wrong at its end"};
    return NAMES[int(damage)];
}

std::vector<std::string> FilesOf(const PlayersMachine& machine) {
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(machine.Data()))
        if (entry.is_regular_file())
            files.push_back(entry.path().filename().string());
    std::sort(files.begin(), files.end());
    return files;
}

static void Spoil(const std::string& path, Damage damage) {
    std::string bytes = ReadFile(path);
    const auto flip = [&](std::size_t place) {
        if (!bytes.empty())
            bytes[std::min(place, bytes.size() - 1)] ^= 4;
    };
    switch (damage) {
    case Damage::GONE:
        std::filesystem::remove(path);
        return;
    case Damage::EMPTIED:
        bytes.clear();
        break;
    case Damage::CUT:
        bytes.resize(bytes.size() / 2);
        break;
    case Damage::FLIPPED_AT_START:
        flip(3);
        break;
    case Damage::FLIPPED_IN_MIDDLE:
        flip(bytes.size() / 2);
        break;
    case Damage::FLIPPED_AT_END:
        flip(bytes.size() - 4);
        break;
    }
    WriteFile(path, bytes);
}

std::string StartDamaged(const PlayersMachine& machine, const std::string& file, Damage damage) {
    const PlayersMachine unlucky(machine);
    Spoil((unlucky.Data() / file).string(), damage);
    try {
        return unlucky.Run([](HomePlayer& player) {
            player.Settle();
            return Belongings();
        });
    } catch (const std::exception& error) {
        return error.what();
    }
}

} // namespace Kwy
