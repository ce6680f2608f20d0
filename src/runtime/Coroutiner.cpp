#include "runtime/Coroutiner.h"

#include "engine/App.h"

namespace Kwy {

TaskHandle Coroutiner::StartCoroutine(Task task) {
    return App::Current().Runner().Start(std::move(task));
}

void Coroutiner::CallMethodWithDelay(Callback<> action, float seconds) {
    App::Current().Runner().After(seconds, std::move(action));
}

void Coroutiner::CallMethodWithDelayUnscaled(Callback<> action, float seconds) {
    App::Current().Runner().AfterReal(seconds, std::move(action));
}

Task Coroutiner::WaitForRealSeconds(float seconds) {
    co_await RealSeconds(seconds);
}

} // namespace Kwy
