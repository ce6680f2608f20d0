#include "base/Errors.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Texts.h"

#include <fmt/format.h>
#include <pugixml.hpp>

#include <algorithm>

namespace Kwy {

namespace {

constexpr int MOST_LEVELS_OF_XML = 100; // elements are read, and later destroyed, one in another

// Elements are met in the order of the text, so lines are counted once.
class LineCounter {
public:
    explicit LineCounter(std::string_view text) : text(text) {}

    int LineAt(std::ptrdiff_t offset) {
        const auto end = std::min(text.size(), std::size_t(std::max<std::ptrdiff_t>(offset, 0)));
        for (; counted < end; ++counted)
            line += text[counted] == '\n';
        return line;
    }

private:
    std::string_view text;
    std::size_t counted = 0;
    int line = 1;
};

XmlElement Convert(const pugi::xml_node& node, LineCounter& lines, int level) {
    XmlElement element;
    element.name = node.name();
    element.line = lines.LineAt(node.offset_debug());
    if (level > MOST_LEVELS_OF_XML)
        throw FormatError(
            fmt::format("line {}: XML with more than {} levels", element.line, MOST_LEVELS_OF_XML));
    for (const pugi::xml_attribute& attribute : node.attributes())
        element.attributes.emplace_back(attribute.name(), attribute.value());
    std::vector<std::string_view> names;
    for (const auto& [name, value] : element.attributes)
        names.push_back(name);
    std::ranges::sort(names);
    const auto twice = std::adjacent_find(names.begin(), names.end());
    if (twice != names.end())
        throw FormatError(fmt::format("line {}: <{}> has the attribute \"{}\" twice", element.line,
                                      element.name, *twice));
    for (const pugi::xml_node& child : node.children()) {
        if (child.type() == pugi::node_element)
            element.children.push_back(Convert(child, lines, level + 1));
        else
            element.text += child.value();
    }
    return element;
}

} // namespace

const std::string* XmlElement::Attribute(std::string_view wanted) const {
    for (const auto& [key, value] : attributes)
        if (key == wanted)
            return &value;
    return nullptr;
}

const XmlElement* XmlElement::Child(std::string_view wanted) const {
    return FindBy(children, &XmlElement::name, wanted);
}

XmlElement ParseXml(std::string_view text) {
    if (text.starts_with("\uFEFF"))
        text.remove_prefix(3);
    const std::string repaired = RepairUtf8(text);
    LineCounter lines(repaired);
    pugi::xml_document document;
    const pugi::xml_parse_result result =
        document.load_buffer(repaired.data(), repaired.size(),
                             pugi::parse_default | pugi::parse_ws_pcdata, pugi::encoding_utf8);
    if (!result)
        throw FormatError(
            fmt::format("line {}: {}", lines.LineAt(result.offset), result.description()));
    const pugi::xml_node root = document.document_element();
    for (pugi::xml_node other = root.next_sibling(); other; other = other.next_sibling())
        if (other.type() == pugi::node_element)
            throw FormatError(fmt::format("line {}: a second root <{}>",
                                          lines.LineAt(other.offset_debug()), other.name()));
    return Convert(root, lines, 1);
}

} // namespace Kwy
