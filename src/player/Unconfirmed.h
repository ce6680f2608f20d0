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
    // until then is removed only when the load ends, which is after its answer has been used.
    void LoadBegins() { ++loadsUnderWay; }
    void LoadEnds();
    // Starts with what the backend holds. Returns the changes that this phone still has to send.
    std::vector<std::pair<std::string, Value>> Load(const std::string& profileId, Value backend);

    // `now` is the game's own value; none means that the property is absent.
    void Changed(const std::string& name, const Value& now);
    void Sent(const std::string& name, const Value& sent);
    void Confirmed(const std::string& name, const Value& sent);

    // A full disk can't delete entries that are confirmed. After a restart they would overwrite
    // newer values on the backend. So a push from such a phone also sends the phone's age, in a
    // property of its own, which makes all older entries void. Each load makes the phone much
    // older, so that a late push of an earlier run can't void what was kept since.
    bool IsDiskFull(); // asked each frame
    std::string AgeName() const { return "PhoneAge_" + phone; }
    Value NextAge();

    // True if another phone has written this property since, and this phone has no change of its
    // own to send.
    bool TakeOver(const std::string& name, const Value& onBackend);

    // True if another phone has written one of these. `properties` is what the backend holds now.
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
    std::int64_t age = 0, sentAge = 0; // of the entries kept now, and the last one that was sent
    int loadsUnderWay = 0;
    bool isDiskFull = false;
    Value backend = Value::Object();
    std::map<std::string, Entry> entries;
    std::map<std::string, Digests> confirmed; // confirmed during a load, and removed after it
    std::set<std::string, std::less<>> foreign;
};

} // namespace Kwy::Player
