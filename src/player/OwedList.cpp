#include "player/OwedList.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"

namespace Kwy::Player {

constexpr std::size_t NAMES_REMEMBERED = 50;

static void Shorten(std::vector<std::string>& names) {
    if (names.size() > NAMES_REMEMBERED)
        names.erase(names.begin(), names.end() - NAMES_REMEMBERED);
}

const OwedReward* OwedList::Find(std::string_view name) const {
    return FindBy(entries, &OwedReward::name, name);
}

bool OwedList::Knows(std::string_view name) const {
    return Find(name) || Contains(paid, name);
}

bool OwedList::WasRefused(std::string_view name) const {
    return Contains(refused, name) && !Knows(name);
}

bool OwedList::IsInDoubt(std::string_view name) const {
    return Contains(refused, name) && Find(name);
}

void OwedList::Add(OwedReward reward) {
    std::erase(refused, reward.name);
    entries.push_back(std::move(reward));
}

bool OwedList::Remove(std::string_view name) {
    return std::erase_if(entries, [name](const OwedReward& entry) { return entry.name == name; }) >
           0;
}

void OwedList::MarkPaid(std::string_view name) {
    if (!Remove(name))
        return;
    std::erase(refused, name);
    paid.emplace_back(name);
    Shorten(paid);
}

void OwedList::MarkRefused(std::string_view name) {
    if (!Remove(name) || Contains(refused, name))
        return;
    refused.emplace_back(name);
    Shorten(refused);
}

void OwedList::TakeOver(const OwedList& other) {
    for (const std::string& name : other.paid)
        if (!Contains(paid, name)) {
            Remove(name);
            std::erase(refused, name);
            paid.insert(paid.begin(), name);
        }
    Shorten(paid);
    for (const std::string& name : other.refused)
        if (!Knows(name) && !Contains(refused, name))
            refused.insert(refused.begin(), name);
    Shorten(refused);
    for (const OwedReward& entry : other.entries)
        if (!Knows(entry.name))
            entries.push_back(entry);
}

Value OwedList::Save() const {
    if (entries.empty() && paid.empty() && refused.empty())
        return {};
    Value owed = Value::List();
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
    const auto list = [](const std::vector<std::string>& names) {
        return Value::List(std::vector<Value>(names.begin(), names.end()));
    };
    return Value::Object({{"Waiting", owed}, {"Gone", list(paid)}, {"Refused", list(refused)}});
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
    each("Gone", [&list](const Value& name) { list.paid.push_back(name.Text()); });
    each("Refused", [&list](const Value& name) { list.refused.push_back(name.Text()); });
    return list;
}

} // namespace Kwy::Player
