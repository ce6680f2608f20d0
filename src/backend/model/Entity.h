#pragma once

#include "backend/model/Fields.h"
#include "base/Errors.h"

#include <memory>

namespace Larkvane::Orbitune {

// The base of everything that the backend knows by an id.
struct Entity {
    OptionalText Id;

    virtual ~Entity() = default;
    Value ToDictionary() const {
        Fields fields = Fields::Writing();
        const_cast<Entity*>(this)->Members(fields); // writing changes nothing
        return fields.Written().IsNone() ? Value::Object() : fields.Written();
    }
    virtual void Members(Fields& f) { f.Text("id", Id); }
};

// The base of what the backend keeps for all players: items, settings, files.
struct BaseResource : Entity {
    OptionalText Description, Label;
    std::optional<::Kwy::DateTime> Created, Updated;
    OptionalText AuthorAccountId, ApplicationId;
    OptionalText Type; // of the resource, set by its constructor
    std::optional<bool> IsPublic;
    std::optional<Value> Properties;

    const Value& GetValueFromProperties(std::string_view key) const; // none when absent
    void Members(Fields& f) override;
};

namespace ResourceFields {
using F = EntityField;
inline constexpr F Id{"id", F::FILTER | F::ORDER}, Description{"description", F::ALL},
    Label{"label", F::ALL}, Created{"creation_time", F::FILTER | F::ORDER},
    Updated{"update_time", F::FILTER | F::ORDER},
    AuthorAccountId{"created_by", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, Type{"resource_type", F::ALL},
    IsPublic{"is_public", F::FILTER | F::ORDER}, Content{"content", F::NOTHING},
    Properties{"properties", F::NOTHING}, Path{"path", F::ALL}, Mimetype{"mimetype", F::ALL},
    Version{"version", F::FILTER | F::ORDER};
} // namespace ResourceFields

// Turns answers of the backend into entities of one kind.
template <typename T>
struct IEntityFactory {
    virtual ~IEntityFactory() = default;
    virtual T FromDictionary(const Value& dictionary) const = 0;
};

// The factory of all entities that read by their members alone.
template <typename T>
struct EntityFactory : IEntityFactory<T> {
    T FromDictionary(const Value& dictionary) const override { return Fields::Read<T>(dictionary); }
};

// Some kinds also take null, and are empty then.
template <typename T>
struct LenientEntityFactory : EntityFactory<T> {
    T FromDictionary(const Value& dictionary) const override {
        return dictionary.IsNone() ? T() : EntityFactory<T>::FromDictionary(dictionary);
    }
};

} // namespace Larkvane::Orbitune
