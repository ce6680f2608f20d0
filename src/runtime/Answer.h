#pragma once

#include "engine/Ref.h"
#include "engine/Task.h"

#include <optional>
#include <type_traits>
#include <utility>
#include <variant>

namespace Kwy {

// How a failed answer leaves a task: the task that awaits it may catch it.
struct FailedAnswer {
    ErrorPtr error; // may be none
};

// Lets a task wait for a function that answers through two callbacks. Pass the Answer for both:
//
//     Answer<ItemUpgrade> started;
//     OrbituneManager::Instance().StartTraining(item, riderId, started, started);
//     const ItemUpgrade upgrade = co_await started; // a failure is thrown as a FailedAnswer
//
// Without a type it is one that only says "done".
template <typename T = void>
class Answer : public Tracked {
    static constexpr bool HAS_VALUE = !std::is_void_v<T>;
    using Given = std::conditional_t<HAS_VALUE, T, std::monostate>;
    using Success = std::conditional_t<HAS_VALUE, Callback<void(Given)>, Callback<>>;

public:
    operator Success() {
        if constexpr (HAS_VALUE)
            return Bind([this](Given value) { given = std::move(value); });
        else
            return Bind([this] { given.emplace(); });
    }
    operator ErrorCallback() {
        return Bind([this](ErrorPtr error) { failure = FailedAnswer{std::move(error)}; });
    }

    struct Awaiter : Wait {
        Answer* answer;
        T await_resume() {
            if (answer->failure)
                throw *answer->failure;
            if constexpr (HAS_VALUE)
                return std::move(*answer->given);
        }
    };
    Awaiter operator co_await() {
        return {Until([this] { return given || failure; }), this};
    }

private:
    std::optional<Given> given;
    std::optional<FailedAnswer> failure;
};

} // namespace Kwy
