#pragma once

#include "base/Errors.h"

#include <string>
#include <utility>

namespace Kwy::LocalBackend {

// A reason to refuse a request, as the client tells them apart.
struct Reason {
    int status;
    const char* type;
    const char* title;
};

inline constexpr Reason INVALID_ARGUMENT{400, "/invalid-argument", "Invalid argument"};
inline constexpr Reason WRONG_PRICE{400, "/invalid-argument/invalid-price", "Invalid price"};
inline constexpr Reason NOT_UPGRADABLE{400, "/invalid-argument/not-upgradable", "Not upgradable"};
inline constexpr Reason MISSING_ARGUMENT{400, "/missing-argument", "Missing argument"};
// After NO_SESSION the game logs in again. After any other 403 it starts over, so an honest player
// must never meet one.
inline constexpr Reason NO_SESSION{403, "/illegal-access/session", "No session"};
inline constexpr Reason NOT_YOURS{403, "/illegal-access", "Illegal access"};
inline constexpr Reason NOT_FOUND{404, "/undefined-object", "Undefined object"};
inline constexpr Reason NOT_FOR_SALE{404, "/undefined-object/price-not-found", "Price not found"};
inline constexpr Reason TOO_LATE{404, "/operation-expired", "Operation expired"};
inline constexpr Reason NOT_ALLOWED{405, "/invalid-operation", "Invalid operation"};
inline constexpr Reason MERGE_REQUIRED{405, "/invalid-operation/account-merge-required",
                                       "Account merge required"};
inline constexpr Reason ALREADY_IN_CLAN{405, "/invalid-operation/already-in-clan",
                                        "Already in a clan"};
inline constexpr Reason TOO_POOR{405, "/invalid-operation/insufficient-funds",
                                 "Insufficient funds"};
inline constexpr Reason LIMIT_REACHED{405, "/invalid-operation/limit-reached", "Limit reached"};
inline constexpr Reason NOT_FINISHED{405, "/invalid-operation/not-finished", "Not finished"};
inline constexpr Reason NOT_QUALIFIED{405, "/invalid-operation/not-qualified", "Not qualified"};
inline constexpr Reason OWNER_STAYS{405, "/invalid-operation/owner-can-not-leave",
                                    "The owner cannot leave"};
inline constexpr Reason ID_USED_OTHERWISE{412, "/precondition-failed", "Precondition failed"};
// The details are the number of the later save.
inline constexpr Reason OVERTAKEN{412, "/precondition-failed/overtaken", "A later save is here"};
inline constexpr Reason TOO_BUSY{503, "/busy-error", "Server is busy"};

// Ends a request: what it had changed so far is undone.
class Refusal : public Error {
public:
    Refusal(Reason reason, std::string details) : Error(std::move(details)), reason(reason) {}
    SHARED_ERROR(Refusal)

    const Reason reason;
};

// Whether something that a client wrote does not read as it should.
inline bool IsBadValue(const Error& error) {
    return dynamic_cast<const TypeError*>(&error) || dynamic_cast<const ArgumentError*>(&error) ||
           dynamic_cast<const FormatError*>(&error) || dynamic_cast<const OverflowError*>(&error);
}

} // namespace Kwy::LocalBackend
