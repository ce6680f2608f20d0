#include "player/OwedList.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"

namespace Kwy::Player {

constexpr std::size_t NAMES_REMEMBERED = 50;

const OwedReward* OwedList::Find(std::string_view name) const {
    return FindBy(entries, &OwedReward::name, name);
}

bool OwedList::Knows(std::string_view name) const {
    return Find(name) || Contains(gone, name);
}

void OwedList::Remove(std::string_view name) {
    if (std::erase_if(entries, [name](const OwedReward& entry) { return entry.name == name; }) == 0)
        return;
    gone.emplace_back(name);
    if (gone.size() > NAMES_REMEMBERED)
        gone.pop_front();
}

void OwedList::TakeOver(const OwedList& other) {
    for (const std::string& name : other.gone)
        if (!Contains(gone, name)) {
            std::erase_if(entries, [&](const OwedReward& entry) { return entry.name == name; });
            gone.push_front(name);
        }
    while (gone.size() > NAMES_REMEMBERED)
        gone.pop_front();
    for (const OwedReward& entry : other.entries)
        if (!Knows(entry.name))
            entries.push_back(entry);
}

Value OwedList::Save() const {
    if (entries.empty() && gone.empty())
        return {};
    Value owed = Value::List(), names = Value::List();
    for (const OwedReward& entry : entries) {
        Value saved = Value::Object({{"Name", entry.name}});
        if (!entry.items.Empty())
            saved.Set("Items", entry.items.ToDictionary());
        if (!entry.price.Empty())
            saved.Set("Price", entry.price.ToDictionary());
        if (!entry.source.empty())
            saved.Set("Source", entry.source);
        if (!entry.note.IsNone())
            saved.Set("Note", entry.note);
        owed.Add(saved);
    }
    for (const std::string& name : gone)
        names.Add(name);
    return Value::Object({{"Waiting", owed}, {"Gone", names}});
}

OwedList OwedList::Load(const Value& saved) {
    OwedList list;
    const auto each = [&saved](const char* key, auto read) {
        if (!saved[key].IsList())
            return;
        for (const Value& item : saved[key].Items())
            try {
                read(item);
            } catch (const Error& error) {
                Log::Warning("OwedList::Load - an entry cannot be read: " + error.FullText());
            }
    };
    each("Waiting", [&list](const Value& entry) {
        OwedReward reward{entry.At("Name").Text()};
        if (entry.Has("Items"))
            reward.items = ItemsCollection::FromDictionary(entry["Items"]);
        if (entry.Has("Price"))
            reward.price = ItemsCollection::FromDictionary(entry["Price"]);
        reward.source = entry["Source"].TextOr("");
        reward.note = entry["Note"];
        list.entries.push_back(std::move(reward));
    });
    each("Gone", [&list](const Value& name) { list.gone.push_back(name.Text()); });
    return list;
}

} // namespace Kwy::Player
