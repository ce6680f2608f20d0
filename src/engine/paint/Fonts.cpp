#include "engine/paint/Fonts.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/Bundle.h"
#include "engine/paint/PairTable.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <filesystem>
#include <memory>
#include <string>
#include <unordered_map>

namespace Kwy {

namespace {

constexpr const char* FILES[] = {"fonts/RobotoCondensed-BoldItalic.ttf",
                                 "fonts/RobotoCondensed-Bold.ttf",
                                 "fonts/RobotoCondensed-Medium.ttf", "fonts/Roboto-Medium.ttf"};
constexpr const char* FONTS_OF_MACHINE = "/usr/share/fonts";
constexpr std::size_t MOST_FONTS_OF_MACHINE = 60;
// The letters of the European languages are found without a search.
constexpr char32_t COMMON_CHARACTERS = 0x530;

FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        ASSERT(FT_Init_FreeType(&made) == 0, "the font library does not start");
        return made;
    }();
    return library;
}

// Characters that take no room and show nothing: joiners, marks of direction, the byte-order mark.
bool IsInvisible(char32_t c) {
    return c < ' ' || c == 0xAD || (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) ||
           (c >= 0x2060 && c <= 0x206F) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}

} // namespace

class FontFile {
public:
    // It is read piece by piece, as its letters are needed. Only the game's own fonts use their
    // table of pairs.
    FontFile(const std::filesystem::path& path, bool knowsPairs) {
        if (FT_New_Face(Library(), path.c_str(), 0, &face) != 0)
            throw FormatError(path.string() + " is no font");
        if (knowsPairs)
            pairs =
                PairTable({reinterpret_cast<const char*>(face->stream->base), face->stream->size});
    }
    ~FontFile() { FT_Done_Face(face); }
    FontFile(const FontFile&) = delete;
    FontFile& operator=(const FontFile&) = delete;

    std::uint32_t Glyph(char32_t character) const {
        return FT_IS_SCALABLE(face) ? FT_Get_Char_Index(face, character) : 0;
    }

    float Advance(std::uint32_t glyph) const {
        if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) != 0)
            return 0;
        return float(face->glyph->metrics.horiAdvance) / face->units_per_EM;
    }

    // Texts that change in every frame ask for the same pairs again.
    float Kerning(const Letter& left, const Letter& right) {
        const auto [known, isNew] =
            kerning.try_emplace(std::uint64_t(left.id) << 32 | right.id, 0.0f);
        if (isNew)
            known->second = float(pairs.Find(left.glyph, right.glyph)) / face->units_per_EM;
        return known->second;
    }

    LetterImage Paint(std::uint32_t glyph, float pixels, float shift) {
        LetterImage image;
        if (const auto wanted = FT_F26Dot6(std::lround(pixels * 64)); size != wanted) {
            FT_Set_Char_Size(face, 0, wanted, 72, 72);
            size = wanted;
        }
        if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0)
            return image;
        FT_Outline_Translate(&face->glyph->outline, FT_Pos(std::lround(shift * 64)), 0);
        if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0)
            return image;
        const FT_Bitmap& bitmap = face->glyph->bitmap;
        image.left = face->glyph->bitmap_left;
        image.top = face->glyph->bitmap_top;
        image.width = int(bitmap.width);
        image.height = int(bitmap.rows);
        for (int y = 0; y < image.height; ++y) {
            const unsigned char* row = bitmap.buffer + y * bitmap.pitch;
            image.coverage.insert(image.coverage.end(), row, row + image.width);
        }
        return image;
    }

private:
    FT_Face face = nullptr;
    FT_F26Dot6 size = 0; // that was painted last
    PairTable pairs;
    std::unordered_map<std::uint64_t, float> kerning;
};

namespace {

class Collection {
public:
    const Letter& Find(Font font, char32_t character) {
        Letters& letters = own[int(font)];
        if (character < COMMON_CHARACTERS) {
            const Letter*& known = letters.common[character];
            if (!known)
                known = &Make(font, character);
            return *known;
        }
        const Letter*& known = letters.others[character];
        if (!known)
            known = &Make(font, character);
        return *known;
    }

private:
    struct Letters {
        std::unique_ptr<FontFile> file;
        bool isMissing = false;
        std::array<const Letter*, COMMON_CHARACTERS> common{};
        std::unordered_map<char32_t, const Letter*> others;
    };

    const Letter& Make(Font font, char32_t character) {
        Letter& letter = all.emplace_back();
        letter.id = std::uint32_t(all.size());
        letter.character = character;
        letter.file = FileOf(font);
        letter.isBlank = IsInvisible(character) || !letter.file;
        if (letter.isBlank)
            return letter;
        letter.glyph = letter.file->Glyph(character);
        if (letter.glyph == 0)
            for (const auto& file : FilesOfMachine())
                if (const std::uint32_t glyph = file->Glyph(character)) {
                    letter.file = file.get();
                    letter.glyph = glyph;
                    break;
                }
        letter.advance = letter.file->Advance(letter.glyph);
        letter.isBlank = character == ' ' || character == 0xA0 ||
                         (character >= 0x2000 && character <= 0x200A) || character == 0x202F;
        return letter;
    }

    // A font of the machine stands in for one that is missing.
    FontFile* FileOf(Font font) {
        Letters& letters = own[int(font)];
        if (letters.file || letters.isMissing)
            return letters.isMissing ? Substitute() : letters.file.get();
        try {
            letters.file =
                std::make_unique<FontFile>(BuiltIn::Folder() + "/" + FILES[int(font)], true);
            return letters.file.get();
        } catch (const Error& error) {
            Log::Error("Fonts::Find - texts look different: " + error.FullText());
            letters.isMissing = true;
            return Substitute();
        }
    }
    FontFile* Substitute() {
        return FilesOfMachine().empty() ? nullptr : FilesOfMachine().front().get();
    }

    // Upright sans serif faces first: they look least foreign between our own letters.
    const std::vector<std::unique_ptr<FontFile>>& FilesOfMachine() {
        if (hasLooked)
            return ofMachine;
        hasLooked = true;
        std::vector<std::pair<int, std::filesystem::path>> found;
        std::error_code error;
        for (auto file = std::filesystem::recursive_directory_iterator(
                 FONTS_OF_MACHINE, std::filesystem::directory_options::skip_permission_denied,
                 error);
             !error && file != std::filesystem::recursive_directory_iterator();
             file.increment(error)) {
            const std::string name = file->path().filename().string();
            const std::string ending = file->path().extension().string();
            if (ending != ".ttf" && ending != ".otf" && ending != ".ttc")
                continue;
            const auto has = [&name](const char* part) {
                return name.find(part) != std::string::npos;
            };
            const int strangeness = (has("Sans") ? 0 : 4) + (has("Bold") ? 0 : 1) +
                                    (has("Italic") || has("Oblique") ? 8 : 0) +
                                    (has("Mono") || has("Math") ? 8 : 0);
            found.emplace_back(strangeness, file->path());
        }
        std::ranges::sort(found);
        found.resize(std::min(found.size(), MOST_FONTS_OF_MACHINE));
        for (const auto& [strangeness, path] : found)
            try {
                ofMachine.push_back(std::make_unique<FontFile>(path, false));
            } catch (const Error&) {
                Log::Info("Fonts::Find - " + path.string() + " is no font that can be read");
            }
        return ofMachine;
    }

    std::deque<Letter> all; // whose addresses stay
    std::array<Letters, std::size(FILES)> own;
    std::vector<std::unique_ptr<FontFile>> ofMachine;
    bool hasLooked = false;
};

Collection& TheFonts() {
    static Collection fonts;
    return fonts;
}

} // namespace

const Letter& Fonts::Find(Font font, char32_t character) {
    return TheFonts().Find(font, character);
}

float Fonts::Kerning(const Letter& left, const Letter& right) {
    return left.file && left.file == right.file ? left.file->Kerning(left, right) : 0;
}

LetterImage Fonts::Paint(const Letter& letter, float pixels, float shift) {
    return letter.isBlank ? LetterImage{} : letter.file->Paint(letter.glyph, pixels, shift);
}

} // namespace Kwy
