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

// A package of content: pictures, scenes, templates, sounds and texts, found by name and kind.
// Pictures that are still shown survive its closing.
class Bundle {
public:
    // Checks the bytes of a downloaded bundle; a FormatError says what is wrong with them.
    static std::shared_ptr<Bundle> Open(std::string name, std::string bytes);
    virtual ~Bundle() = default;

    const std::string& Name() const { return name; }
    virtual std::vector<std::string> Names(AssetKind kind) const = 0; // in order
    virtual bool Has(AssetKind kind, std::string_view asset) const = 0;
    virtual const std::vector<std::string>& Needs() const = 0;                  // other bundles
    virtual std::string Read(AssetKind kind, std::string_view asset) const = 0; // MissingKeyError

    // Picture::Named, Template::Named and scenes first look in the game's own content, then in open
    // bundles.
    static void Register(std::shared_ptr<Bundle> bundle);
    static void Close(std::string_view name);
    static std::shared_ptr<Bundle> Find(std::string_view name);
    static const std::vector<std::shared_ptr<Bundle>>& AllOpen();
    // Called when Find lacks a bundle, to register it. If it does not, the shipped one is taken.
    static void SetSource(Callback<void(std::string)> source);

protected:
    std::string name;

private:
    static std::shared_ptr<Bundle> FindShipped(std::string_view name);
};

// Content that is built into the game: texts, scenes, drawings, clips, fonts, sounds. Names are
// looked up in an index, so none can lead to another file.
class BuiltIn {
public:
    static bool Has(std::string_view name);                         // "scenes/MainMenu.xml"
    static std::string Read(std::string_view name);                 // MissingKeyError
    static std::vector<std::string> Names(std::string_view folder); // "scenes/"
    // Where the build has put it, beside the program.
    static const std::string& Folder();
};

} // namespace Kwy
