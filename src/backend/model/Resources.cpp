#include "backend/model/Resources.h"

#include "base/Formats.h"

#include <algorithm>
#include <iterator>

namespace Larkvane::Orbitune::Entities {

using ::Kwy::ArgumentError;
using ::Kwy::CaughtError;
using ::Kwy::TypeError;

namespace {

constexpr const char* SETTING_TYPES[] = {"Boolean",
                                         "ByteString",
                                         "DateTime",
                                         "Decimal",
                                         "Enum",
                                         "Float",
                                         "Integer",
                                         "Interval",
                                         "JSON",
                                         "List",
                                         "PositiveInteger",
                                         "NonNegativeInteger",
                                         "NonNegativeFloat",
                                         "NonNegativePercent",
                                         "TypedJSON",
                                         "UnicodeString",
                                         "UUID"};

SettingDataType SettingTypeOf(const OptionalText& text) {
    for (std::size_t i = 0; i < std::size(SETTING_TYPES); ++i)
        if (text == SETTING_TYPES[i])
            return SettingDataType(i);
    throw ArgumentError("\"" + text.value_or("") + "\" is no type of a setting");
}

} // namespace

void Setting::Configuration::Members(Fields& f) {
    if (f.IsReading()) {
        OptionalText type;
        f.LenientText("type", type);
        if (f.Find("type"))
            Type = SettingTypeOf(type);
        f.LenientText("schema_label", SchemaLabel);
        f.Any("data", Data);
        return;
    }
    f.Any("data", Data);
    f.Text("schema_label", SchemaLabel);
    f.Write("type", SETTING_TYPES[int(Type)]);
}

void Setting::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content, "Invalid content structure");
    if (!f.IsReading())
        return;
    try {
        f.Number("version", Version);
    } catch (const TypeError&) {
        throw ArgumentError("Malformed resource structure - version", CaughtError());
    }
}

void CustomResource::Members(Fields& f) {
    BaseResource::Members(f);
    f.Any("content", Content);
    f.Number("version", Version);
    f.Text("mimetype", MimeType);
    f.Text("path", Path);
    if (f.IsReading())
        f.Text("resource_type", Type);
}

std::optional<std::int64_t> FileHandler::Size() const {
    const Value* size = Properties ? Properties->Find("file_size") : nullptr;
    return size ? std::optional(size->ToLong()) : std::nullopt;
}

OptionalText FileHandler::Checksum() const {
    const Value& checksum = GetValueFromProperties("_checksum");
    return checksum.IsNone() ? std::nullopt : OptionalText(checksum.Text());
}

void FileHandler::Members(Fields& f) {
    BaseResource::Members(f);
    f.Text("path", Path);
    f.Text("mimetype", Mimetype);
    f.Number("version", Version);
}

void JSONSchema::Configuration::Members(Fields& f) {
    f.LenientText("version", Version);
    if (!f.IsReading()) {
        if (Schema)
            f.Write("schema", ::Kwy::ParseJson(*Schema));
    } else if (const Value* schema = f.Find("schema"); schema && schema->IsObject()) {
        Schema = ::Kwy::WriteJson(*schema);
    }
}

// A schema that cannot be read is no reason to lose the resource.
void JSONSchema::Members(Fields& f) {
    BaseResource::Members(f);
    const Value* content = f.Find("content");
    if (!f.IsReading() || (content && content->IsObject()))
        f.Object("content", Content);
}

void IAPPackage::Configuration::Members(Fields& f) {
    f.Text("store", Store);
    f.Text("store_id", StoreId);
    f.List("added_value", AddedValue);
}

void IAPPackage::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content);
}

void Discount::Members(Fields& f) {
    f.LenientText("item_label", DiscountedItem);
    f.LenientText("item_package_label", DiscountedPackage);
    f.LenientText("item_price_label", DiscountedPriceElement);
    f.Number("value", Value);
    f.Number("value_percent", ValuePercent);
}

void PromotionPackage::Configuration::Members(Fields& f) {
    f.List("discounts", Discounts, "Can't convert to Discounts list");
    f.Date("begin", Begin);
    f.Date("end", End);
}

void PromotionPackage::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content, "Invalid content structure");
}

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {

OptionalText FileHandlerFactory::EnsureHttpsForHttpsServerScheme(OptionalText path) const {
    if (!path || scheme != "https" || path->starts_with('/')) // which takes the backend's scheme
        return path;
    // A "://" behind "?" or "#" belongs to another address.
    const bool hasScheme = path->find("://") < path->find_first_of("/?#");
    ::Kwy::WebAddress address = ::Kwy::WebAddress::Parse(hasScheme ? *path : "http://" + *path);
    address.scheme = "https";
    return address.Text() + path->substr(std::min(path->find('#'), path->size()));
}

Entities::FileHandler FileHandlerFactory::FromDictionary(const Value& dictionary) const {
    Entities::FileHandler file = EntityFactory::FromDictionary(dictionary);
    file.Path = EnsureHttpsForHttpsServerScheme(std::move(file.Path));
    return file;
}

} // namespace Larkvane::Orbitune::EntityFactories
