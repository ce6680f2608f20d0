#include "HeadlessGame.h"
#include "base/Formats.h"
#include "base/Texts.h"
#include "base/Value.h"
#include "engine/Bundle.h"
#include "engine/paint/Pixels.h"

#include <algorithm>
#include <map>
#include <set>

namespace Kwy {
namespace {

// Where tables and catalogue name a picture: a column, and the bundle or the column that names the
// bundle.
struct Place {
    const char *file, *column, *bundle;
};

const Place PLACES[] = {
    {"tables/kwy2016_static_cyclists", "portrait", "portraits-gfx"},
    {"tables/kwy2016_static_flags", "flag", "flagssmall-gfx"},
    {"tables/kwy2016_static_jerseys", "id", "teamjerseys-gfx"},
    {"tables/kwy2016_static_competitions", "box_img", "careersteps-gfx"},
    {"tables/kwy2016_static_competitions", "logo", "lo_bu"},
    {"tables/kwy2020_static_bikes_definition", "image", "image_b"},
    {"tables/kwy2020_static_bikes_definition", "icon", "icon_b"},
    {"tables/kwy2018_static_bike_parts_events_packs", "image", "bundle"},
    {"dated/cyclist_events", "image", "image_b"},
    {"tables/kwy2016_static_leaguesLevelUpRewards", "league", "leagues-badges-gfx"},
    {"tables/kwy2019_static_cyclist_events_stages", "r_pack", "iap-packs-gfx"},
    {"dated/pack_events", "p1_r", "iap-packs-gfx"},
    {"dated/pack_events", "p4_r", "iap-packs-gfx"},
    {"dated/weekly_events", "stage_image", "maps-default-gfx"},
    {"pack/items", "img", "img_b"},
    {"pack/items", "ico", "ico_b"},
    {"pack/items", "logo", "logo_b"},
    {"pack/items", "visual", "visualBundle"},
    {"pack/items", "Image", "iap-packs-gfx"},
    {"pack/iap_packages", "Image", ""}, // "bundle:name"
};

// Every object that has the column, however deep it lies.
void Collect(const Value& value, const Place& place, std::set<std::string>& names) {
    if (value.IsList())
        for (const Value& item : value.Items())
            Collect(item, place, names);
    if (!value.IsObject())
        return;
    for (const auto& [key, member] : value.Pairs())
        Collect(member, place, names);
    const std::string name = value[place.column].TextOr("");
    if (name.empty() || name == "0") // none on purpose
        return;
    const std::string bundle = value[place.bundle].TextOr(place.bundle);
    names.insert(bundle.empty() ? ReplaceAll(name, ":", "/") : bundle + "/" + name);
    if (name.starts_with("Bike_")) // cards put two wheels behind it
        names.insert(bundle + "/" + ReplaceAll(name, "Bike_", "Wheel_"));
}

// Painted as small as in the smallest list.
std::vector<std::uint32_t> Paint(const Picture& picture) {
    return PaintPicture(picture, 48, 48).rgba;
}

TEST(Pictures, AreThereForAllThatNamesOne) {
    HeadlessGame game; // reports each name without a picture
    for (const Place& place : PLACES) {
        SCOPED_TRACE(std::string(place.file) + ", " + place.column);
        std::set<std::string> names;
        Collect(ParseJson(ReadFile(BuiltIn::Folder() + "/../" + place.file + ".json")), place,
                names);
        EXPECT_FALSE(names.empty());
        for (const std::string& name : names) {
            Bundle::Find(name.substr(0, name.find('/')));
            const PicturePtr picture = Picture::Named(name);
            const auto pixels = picture ? Paint(*picture) : std::vector<std::uint32_t>{1};
            EXPECT_TRUE(std::any_of(pixels.begin(), pixels.end(), [](auto one) { return one; }))
                << name << " shows nothing";
        }
    }
}

TEST(Pictures, TellRidersTeamsAndCountriesApart) {
    HeadlessGame game;
    for (const char* bundle : {"portraits-gfx", "teamjerseys-gfx", "flagssmall-gfx"}) {
        std::map<std::vector<std::uint32_t>, std::string> seen;
        for (const std::string& name : Bundle::Find(bundle)->Names(AssetKind::SPRITE)) {
            const PicturePtr picture = Picture::Named(std::string(bundle) + "/" + name);
            const auto [twin, isNew] = seen.emplace(Paint(*picture), name);
            EXPECT_TRUE(isNew) << name << " looks like " << twin->second;
        }
    }
}

} // namespace
} // namespace Kwy
