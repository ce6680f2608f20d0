#include "runtime/Coroutiner.h"

#include "engine/App.h"

namespace Kwy {

TaskHandle Coroutiner::StartCoroutine(Task task) {
    return App::Current().Runner().Start(std::move(task));
}

Task Coroutiner::WaitForRealSeconds(float seconds) {
    co_await RealSeconds(seconds);
}

} // namespace Kwy
