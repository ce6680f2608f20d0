#include "data/StageMaps.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/Bundle.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

namespace {

bool IsSlope(MapRoadType type) {
    return type >= MapRoadType::LIGHT_ASC && type <= MapRoadType::HARD_DESC;
}

// In height steps.
int Rise(MapRoadType type) {
    switch (type) {
    case MapRoadType::LIGHT_ASC:
        return 1;
    case MapRoadType::LIGHT_DESC:
        return -1;
    case MapRoadType::HARD_ASC:
        return 2;
    case MapRoadType::HARD_DESC:
        return -2;
    default:
        return 0;
    }
}

// The tile rows begin with a line break: the road, then the gates.
std::vector<std::string> TileRow(const std::string& data, std::size_t number) {
    const std::vector<std::string> lines = Split(data, '\n');
    return number < lines.size() ? Split(ReplaceAll(lines[number], "\r", ""), ',')
                                 : std::vector<std::string>();
}

void ReadRoad(const XmlElement& element, StageRoad& road) {
    const std::string* value = element.Attribute("value");
    if (const std::string* width = element.Attribute("width"); width && element.name == "layer")
        road.Width = ParseInt(*width);
    else if (element.name == "data")
        road.Codes = TileRow(element.text, 1);
    else if (const std::string* name = element.Attribute("name");
             name && value && *name == "RealKilometersLength")
        road.RealKilometersLength = ParseFloat(*value);
    for (const XmlElement& child : element.children)
        ReadRoad(child, road);
}

} // namespace

MapRoadType GetMapRoadType(std::string_view code) {
    constexpr std::string_view CODES[] = {"2", "4", "12", "6", "14", "40", "41"};
    const auto found = std::find(std::begin(CODES), std::end(CODES), code);
    return found == std::end(CODES) ? MapRoadType::FLAT : MapRoadType(found - std::begin(CODES));
}

std::vector<std::string> RemoveRoadPeaks(std::vector<std::string> codes) {
    MapRoadType before = MapRoadType::FLAT; // as already mended
    for (std::size_t i = 0; i < codes.size(); ++i) {
        const MapRoadType type = GetMapRoadType(codes[i]);
        const MapRoadType next =
            i + 1 < codes.size() ? GetMapRoadType(codes[i + 1]) : MapRoadType::FLAT;
        const auto clashes = [type](MapRoadType other) { return IsSlope(other) && other != type; };
        if (IsSlope(type) && (clashes(before) || clashes(next)))
            codes[i] = "2";
        before = GetMapRoadType(codes[i]);
    }
    return codes;
}

StageRoad ReadStageRoad(std::string_view text) {
    StageRoad road;
    ReadRoad(ParseXml(text), road);
    return road;
}

namespace SaveHelper {

namespace {

std::vector<int> Heights(const std::vector<std::string>& road) {
    std::vector<int> heights;
    int height = 0;
    for (const std::string& code : road) {
        heights.push_back(height);
        height += Rise(GetMapRoadType(code));
    }
    return heights;
}

GatePtr MakeGate(EtapeGateType type, int tile, std::string name = "") {
    auto gate = std::make_shared<EtapeGateStaticData>();
    gate->Type = type;
    gate->TilePosition = tile;
    gate->Name = std::move(name);
    return gate;
}

GatePtr GateOn(const std::vector<GatePtr>& gates, int tile) {
    return FindBy(gates, &EtapeGateStaticData::TilePosition, tile);
}

struct Course {
    std::vector<GatePtr> gates;
    GatePtr finish;
    std::vector<EtapeMessageStaticData> messages;
};

// The row's last value is never a tile, so the finish is on the one before it. A gate there is the
// finish itself.
void ReadGates(const std::vector<std::string>& row, const EtapeStaticData& stage, Course& course) {
    if (row.size() < 2)
        throw FormatError("the map has no row of gates");
    const int last = int(row.size()) - 2;
    for (int tile = 0; tile <= last; ++tile) {
        const int code = ParseInt(row[std::size_t(tile)]);
        if (code == 20 || code == 21 || (code >= 33 && code <= 37))
            course.gates.push_back(MakeGate(EtapeGateType(code), tile));
        if (tile == last) {
            course.finish = GateOn(course.gates, tile);
            if (!course.finish)
                course.gates.push_back(
                    course.finish =
                        MakeGate(EtapeGateType::GATE_TYPE_FINISH_LINE, tile, stage.EndCity));
            course.finish->IsFinishLine = true;
            if (course.finish->Name.empty()) // a summit or a sprint, not yet named
                course.finish->Name = stage.EndCity;
        }
        if (tile == 0)
            course.gates.push_back(
                MakeGate(EtapeGateType::GATE_TYPE_START_LINE, 0, stage.StartCity));
    }
}

float DecimalOf(const std::string& text) {
    return ParseFloat(ReplaceAll(text, ",", "."));
}

// An object annotates the gate on its tile; elsewhere it is a message.
void ReadObject(const XmlElement& object, Course& course) {
    const std::string* x = object.Attribute("x");
    const int tile = int(Cut(x ? ParseDouble(*x) / Globals::TILE_EDITOR_POSITION_DIVISOR : 0));
    const GatePtr gate = GateOn(course.gates, tile);
    EtapeMessageStaticData message;
    message.TilePosition = tile;
    const XmlElement* properties = object.Child("properties");
    for (const XmlElement& property :
         properties ? properties->children : std::vector<XmlElement>()) {
        const std::string* name = property.Attribute("name");
        const std::string* value = property.Attribute("value");
        if (!name || !value)
            continue;
        if (*name == "name")
            (gate ? gate->Name : message.Name) = *value;
        else if (*name == "speech")
            message.LocalizationTag = *value;
        else if (gate && *name == "summitlength")
            gate->SummitLength = DecimalOf(*value);
        else if (gate && *name == "summitpercent")
            gate->SummitPercentage = DecimalOf(*value);
    }
    if (!gate)
        course.messages.push_back(std::move(message));
}

void ReadElement(const XmlElement& element, EtapeStaticData& stage, Course& course) {
    if (element.name == "data") {
        stage.RawData = Heights(TileRow(element.text, 1));
        ReadGates(TileRow(element.text, 2), stage, course);
    } else if (element.name == "objectgroup") {
        for (const XmlElement& object : element.children)
            if (object.name == "object")
                ReadObject(object, course);
    } else {
        for (const XmlElement& child : element.children)
            ReadElement(child, stage, course);
    }
}

} // namespace

void LoadStaticEtapeGatesAndMessages(const EtapePtr& stage) {
    LoadStaticEtapeGatesAndMessages(stage, BuiltIn::Read("maps/" + stage->MapFileName + ".xml"));
}

void LoadStaticEtapeGatesAndMessages(const EtapePtr& stage, std::string_view text) {
    Course course;
    ReadElement(ParseXml(text), *stage, course);
    for (const GatePtr& gate : course.gates)
        gate->EtapeStaticDataReference = stage;
    stage->EtapeGatesStaticData = std::move(course.gates);
    stage->LastGateStaticData = std::move(course.finish);
    stage->EtapeMessagesStaticData = std::move(course.messages);
}

} // namespace SaveHelper

} // namespace Kwy
