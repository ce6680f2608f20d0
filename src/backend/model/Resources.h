#pragma once

#include "backend/model/Entity.h"
#include "backend/model/Item.h"

// What the backend keeps for all players besides items: settings, files, store packages.
namespace Larkvane::Orbitune::Entities {

enum class SettingDataType {
    Boolean,
    ByteString,
    DateTime,
    Decimal,
    Enum,
    Float,
    Integer,
    Interval,
    JSON,
    List,
    PositiveInteger,
    NonNegativeInteger,
    NonNegativeFloat,
    NonNegativePercent,
    TypedJSON,
    UnicodeString,
    UUID
};

struct Setting : BaseResource {
    static constexpr const char* TypeIdentifier = "Setting";

    struct Configuration : WithMembers<Configuration> {
        SettingDataType Type = SettingDataType::Boolean;
        OptionalText SchemaLabel;
        std::optional<Value> Data;
        void Members(Fields& f);
    };
    std::uint32_t Version = 0;
    std::optional<Configuration> Content;

    Setting() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

// Of any type, with free content.
struct CustomResource : BaseResource {
    std::optional<Value> Content;
    std::uint32_t Version = 0;
    OptionalText Path, MimeType;

    void SetResourceType(std::string type) { Type = std::move(type); }
    void Members(Fields& f) override;
};

// A file that can be downloaded.
struct FileHandler : BaseResource {
    static constexpr const char* TypeIdentifier = "File";

    OptionalText Path, Mimetype;
    std::uint32_t Version = 0;

    FileHandler() { Type = TypeIdentifier; }
    std::optional<std::int64_t> Size() const;
    OptionalText Checksum() const;
    void Members(Fields& f) override;
};

struct JSONSchema : BaseResource {
    struct Configuration : WithMembers<Configuration> {
        OptionalText Version, Schema; // the schema as JSON text
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    JSONSchema() { Type = "JSONSchema"; }
    void Members(Fields& f) override;
};

// What the platform's store sells for money.
struct IAPPackage : BaseResource {
    static constexpr const char* TypeIdentifier = "IAPPackage";

    struct Configuration : WithMembers<Configuration> {
        OptionalText Store, StoreId;
        std::optional<std::vector<Entities::AddedValue>> AddedValue;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    IAPPackage() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

struct Discount : WithMembers<Discount> {
    OptionalText DiscountedItem, DiscountedPackage, DiscountedPriceElement;
    std::optional<std::uint32_t> Value;
    std::optional<double> ValuePercent;
    void Members(Fields& f);
};

struct PromotionPackage : BaseResource {
    static constexpr const char* TypeIdentifier = "PromotionPackage";

    struct Configuration : WithMembers<Configuration> {
        std::optional<std::vector<Discount>> Discounts;
        std::optional<::Kwy::DateTime> Begin, End;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    PromotionPackage() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {

using SettingFactory = EntityFactory<Entities::Setting>;
using CustomResourceFactory = EntityFactory<Entities::CustomResource>;
using JSONSchemaFactory = EntityFactory<Entities::JSONSchema>;
using IAPPackageFactory = EntityFactory<Entities::IAPPackage>;
using PromotionPackageFactory = EntityFactory<Entities::PromotionPackage>;

// Reads files, and changes their addresses to https if the backend uses https.
class FileHandlerFactory : public EntityFactory<Entities::FileHandler> {
public:
    explicit FileHandlerFactory(std::string scheme) : scheme(std::move(scheme)) {}
    Entities::FileHandler FromDictionary(const Value& dictionary) const override;
    OptionalText EnsureHttpsForHttpsServerScheme(OptionalText path) const;

private:
    std::string scheme;
};

} // namespace Larkvane::Orbitune::EntityFactories
