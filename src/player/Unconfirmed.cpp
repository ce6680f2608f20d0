#include "player/Unconfirmed.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Ids.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Phone.h"
#include "player/StateRecord.h"

#include <algorithm>
#include <cmath>

namespace Kwy::Player {

namespace {

constexpr const char *PREFIX = "Unconfirmed_", *PHONE = "PhoneId", *AGE = "PhoneAge";
constexpr std::int64_t YEARS_OF_A_LOAD = 1'000'000; // more than it ever pushes on a full disk
constexpr std::size_t RECORDS_ON_THEIR_WAY = 10;    // at most, from earlier runs

// Equal values give the same result, even if the backend has changed the order of keys or written
// "3.0" for 3.
Value Plain(const Value& value) {
    if (value.Kind() == ValueKind::DOUBLE) {
        const double number = value.ToDouble();
        if (std::abs(number) < 1e15 && std::trunc(number) == number)
            return Value(std::int64_t(number));
        return Value(number);
    }
    if (value.IsList()) {
        Value plain = Value::List();
        for (const Value& item : value.Items())
            plain.Add(Plain(item));
        return plain;
    }
    if (value.IsObject()) {
        std::map<std::string, const Value*> sorted;
        for (const auto& [key, member] : value.Pairs())
            if (!member.IsNone())
                sorted.emplace(key, &member);
        Value plain = Value::Object();
        for (const auto& [key, member] : sorted)
            plain.Set(key, Plain(*member));
        return plain;
    }
    return value;
}

std::string DigestOf(const Value& value) {
    return value.IsNone() ? "" : Sha256(WriteJson(Plain(value))).substr(0, 16);
}

} // namespace

std::string Unconfirmed::KeyOf(std::string_view name) const {
    return PREFIX + profileId + "_" + std::string(name);
}

std::vector<std::pair<std::string, Value>> Unconfirmed::Load(const std::string& id, Value loaded) {
    if (profileId != id)
        sentAge = 0;
    profileId = id;
    backend = std::move(loaded);
    entries.clear();
    foreign.clear();
    confirmed.clear();
    std::vector<std::pair<std::string, Value>> leftovers;
    SaveStore& saves = *Phone::Current().saves;
    phone = saves.Read(PHONE).value_or(NewId());
    saves.Write(PHONE, phone);
    const std::int64_t toldAge = backend[AgeName()].LongOr(0);
    age = std::max({age, toldAge, TryParseLong(saves.Read(AGE).value_or("")).value_or(0)});
    age = (age / YEARS_OF_A_LOAD + 1) * YEARS_OF_A_LOAD;
    saves.Write(AGE, std::to_string(age));
    const std::string prefix = KeyOf("");
    for (const std::string& key : saves.Keys(prefix)) {
        const std::string name = key.substr(prefix.size());
        try {
            const Value entry = ParseJson(saves.Read(key).value_or(""));
            Entry kept{{}, entry["value"]};
            Digests& possible = kept.possible;
            for (const Value& digest : entry.At("possible").Items())
                possible.push_back(digest.Text());
            const std::string now = DigestOf(backend[name]);
            const std::int64_t ageOfEntry = entry["age"].LongOr(0);
            if (IsMirrored(name)) {
                // A record that was delayed on its way must not be taken for one of another phone.
                const bool isOwn = std::erase(possible, now) > 0;
                if (possible.size() > RECORDS_ON_THEIR_WAY)
                    possible.erase(possible.begin(), possible.end() - RECORDS_ON_THEIR_WAY);
                if (isOwn)
                    possible.push_back(now);
                else
                    foreign.insert(name);
                // The entry stays on the disk until the record has been saved again.
                entries.emplace(name, std::move(kept));
                continue;
            }
            if (ageOfEntry >= toldAge && Contains(possible, now) && now != DigestOf(kept.now)) {
                age = std::max(age, ageOfEntry);
                leftovers.emplace_back(name, kept.now);
                entries.emplace(name, std::move(kept));
                continue;
            }
        } catch (const Error& error) {
            Log::Warning("Unconfirmed::Load - " + name + " is lost: " + error.FullText());
        }
        saves.Remove(key);
    }
    if (sentAge > toldAge)
        leftovers.emplace_back(AgeName(), sentAge);
    return leftovers;
}

void Unconfirmed::Changed(const std::string& name, const Value& now) {
    if (name == AgeName())
        return;
    const auto [found, isNew] = entries.try_emplace(name);
    if (isNew && now == backend[name]) {
        entries.erase(found);
        return;
    }
    Entry& entry = found->second;
    // Another phone's record counts as own once this phone's copy is based on it, and not before.
    if (foreign.erase(name) > 0 || isNew)
        entry.possible.push_back(DigestOf(backend[name]));
    entry.now = IsMirrored(name) ? Value() : now;
    Keep(name, entry);
}

void Unconfirmed::Sent(const std::string& name, const Value& sent) {
    const auto entry = entries.find(name);
    if (entry == entries.end())
        return;
    const std::string digest = DigestOf(sent);
    if (const auto done = confirmed.find(name); done != confirmed.end())
        std::erase(done->second, digest); // it may arrive once more
    if (Contains(entry->second.possible, digest))
        return;
    entry->second.possible.push_back(digest);
    Keep(name, entry->second);
}

void Unconfirmed::Confirmed(const std::string& name, const Value& sent) {
    Digests& done = confirmed[name];
    done.push_back(DigestOf(backend[name]));
    done.push_back(DigestOf(sent));
    backend.Set(name, sent);
    if (loadsUnderWay == 0)
        CrossOff();
}

void Unconfirmed::LoadEnds() {
    if (--loadsUnderWay == 0)
        CrossOff();
}

void Unconfirmed::CrossOff() {
    for (const auto& [name, digests] : std::exchange(confirmed, {})) {
        const auto found = entries.find(name);
        if (found == entries.end())
            continue;
        // What is left are values of pushes that failed: they may still arrive.
        Entry& entry = found->second;
        for (const std::string& digest : digests)
            std::erase(entry.possible, digest);
        // The entry of a record stays: the next load must know whether another phone has written
        // it.
        if (entry.possible.empty() && entry.now == backend[name] && !IsMirrored(name)) {
            entries.erase(found);
            Phone::Current().saves->Remove(KeyOf(name));
            continue;
        }
        entry.possible.push_back(DigestOf(backend[name]));
        Keep(name, entry);
    }
}

bool Unconfirmed::TakeOver(const std::string& name, const Value& onBackend) {
    if (MayBeOwn(name, onBackend) || confirmed.contains(name))
        return false;
    const auto entry = entries.find(name);
    if (entry != entries.end()) {
        if (entry->second.now != backend[name])
            return false;
        // An older value may still arrive on top of the other phone's.
        entry->second.now = onBackend;
        entry->second.possible.push_back(DigestOf(onBackend));
        Keep(name, entry->second);
    }
    backend.Set(name, onBackend);
    return true;
}

bool Unconfirmed::MayBeOwn(const std::string& name, const Value& onBackend) const {
    if (onBackend == backend[name])
        return true;
    const std::string digest = DigestOf(onBackend);
    const auto entry = entries.find(name);
    return digest == DigestOf(backend[name]) ||
           (entry != entries.end() && Contains(entry->second.possible, digest));
}

bool Unconfirmed::HasOthers(const Value& properties, const std::vector<std::string>& names) const {
    return std::ranges::any_of(names, [&](const std::string& name) {
        return name != AgeName() && !MayBeOwn(name, properties[name]);
    });
}

void Unconfirmed::Keep(const std::string& name, const Entry& entry) {
    Value possible = Value::List();
    for (const std::string& digest : entry.possible)
        possible.Add(digest);
    const Value kept = Value::Object({{"value", entry.now}, {"possible", possible}, {"age", age}});
    Phone::Current().saves->Write(KeyOf(name), WriteJson(kept));
}

// It is not known yet whether the disk keeps the latest saves, so the last known result counts.
bool Unconfirmed::IsDiskFull() {
    SaveStore& saves = *Phone::Current().saves;
    const SaveStore::Fate fate = saves.FateOf(saves.Frame() - 1);
    if (fate != SaveStore::Fate::WAITS)
        isDiskFull = fate == SaveStore::Fate::REFUSED;
    return isDiskFull;
}

Value Unconfirmed::NextAge() {
    sentAge = ++age;
    for (const auto& [name, entry] : entries)
        Keep(name, entry);
    return age;
}

} // namespace Kwy::Player
