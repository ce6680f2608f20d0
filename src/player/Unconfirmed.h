#pragma once

#include "base/Value.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy::Player {

// The properties of the profile whose last change the backend has not confirmed. They are on the
// phone too, so that a killed game or weeks without a network lose nothing. Each is kept with
// digests of all values that the backend may hold if only this phone wrote: so the next load can
// tell its own leftovers from what another phone has written since, and no clock is asked. An entry
// stays as long as an older value, sent in a push that failed, may still arrive. Of the records
// that the phone keeps anyway only the digests are here, and they stay for good.
class Unconfirmed {
public:
    // The answer to a load may be older than a push that has ended meanwhile. So what is confirmed
    // until then is crossed off only when the load ends, which is after its answer has been used.
    void LoadBegins() { ++loadsUnderWay; }
    void LoadEnds();
    // Begins with what the backend holds. Gives what this phone still has to send on top of it.
    std::vector<std::pair<std::string, Value>> Load(const std::string& profileId, Value backend);

    // `now` is what the game holds; none counts as absent.
    void Changed(const std::string& name, const Value& now);
    void Sent(const std::string& name, const Value& sent);
    void Confirmed(const std::string& name, const Value& sent);

    // On a full disk entries stay that are long done with, and after a death they would come back
    // over what the backend has been told since. So a push from such a phone also brings the
    // phone's age, in a property of its own, and with it all older entries are void. Each load
    // makes the phone much older: a push of an earlier run that arrives late must not void what was
    // kept since.
    bool IsDiskFull(); // asked each frame
    std::string AgeName() const { return "PhoneAge_" + phone; }
    Value NextAge();

    // Whether another phone has written this since, and this one has nothing of its own to send.
    bool TakeOver(const std::string& name, const Value& onBackend);

    // Whether another phone has written one of these, as the backend holds them now.
    bool HasOthers(const Value& properties, const std::vector<std::string>& names) const;
    // The same for a record that the phone keeps too, until it is saved again.
    bool WasWrittenElsewhere(std::string_view name) const { return foreign.contains(name); }

    const Value& BackendValue(const std::string& name) const { return backend[name]; }

private:
    using Digests = std::vector<std::string>;
    struct Entry {
        Digests possible;
        Value now; // none of a record that the phone keeps anyway
    };

    void CrossOff();
    void Keep(const std::string& name, const Entry& entry);
    bool MayBeOwn(const std::string& name, const Value& onBackend) const;
    std::string KeyOf(std::string_view name) const;

    std::string profileId, phone;
    std::int64_t age = 0, sentAge = 0; // of what is kept now; the last one that a push has brought
    int loadsUnderWay = 0;
    bool isDiskFull = false;
    Value backend = Value::Object();
    std::map<std::string, Entry> entries;
    std::map<std::string, Digests> confirmed; // and not crossed off yet, since a load is under way
    std::set<std::string, std::less<>> foreign;
};

} // namespace Kwy::Player
