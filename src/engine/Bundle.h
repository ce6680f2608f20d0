#pragma once

#include "engine/Painter.h"
#include "engine/Ref.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class Sound;

enum class AssetKind { SPRITE, TEXTURE, TEXT, SCENE, TEMPLATE, SOUND };

// A packed box of content: pictures, scenes, templates, sounds, texts, found by name and kind.
// Closing one never blanks a picture that somebody still shows.
class Bundle {
public:
    // Checks the bytes of a downloaded or shipped bundle; a FormatError says what is wrong with
    // them.
    static std::shared_ptr<Bundle> Open(std::string name, std::string bytes);
    virtual ~Bundle() = default;

    const std::string& Name() const { return name; }
    virtual std::vector<std::string> Names(AssetKind kind) const = 0; // in order
    virtual bool Has(AssetKind kind, std::string_view asset) const = 0;
    virtual const std::vector<std::string>& Needs() const = 0;                  // other bundles
    virtual std::string Read(AssetKind kind, std::string_view asset) const = 0; // MissingKeyError

    // Open bundles are where Picture::Named, Template::Named and scenes look after the game's own
    // content.
    static void Register(std::shared_ptr<Bundle> bundle);
    static void Close(std::string_view name);
    static std::shared_ptr<Bundle> Find(std::string_view name);
    static const std::vector<std::shared_ptr<Bundle>>& AllOpen();
    // Asked to register a bundle that Find lacks, before the one that the game was shipped with is
    // taken.
    static void SetSource(Callback<void(std::string)> source);

protected:
    std::string name;

private:
    static std::shared_ptr<Bundle> FindShipped(std::string_view name);
};

// Content that is built into the game, found in an index of names and never by putting a path
// together: texts, scenes, drawings, clips, fonts, sounds.
class BuiltIn {
public:
    static bool Has(std::string_view name);                         // "scenes/MainMenu.xml"
    static std::string Read(std::string_view name);                 // MissingKeyError
    static std::vector<std::string> Names(std::string_view folder); // "scenes/"
    // Where the build has put it, beside the program.
    static const std::string& Folder();
};

} // namespace Kwy
