#include "HeadlessGame.h"
#include "modules/Messages.h"
#include "modules/ModuleLog.h"
#include "modules/Observable.h"

namespace Kwy::Modules {
namespace {

struct Hint : MessageOf<Hint> {};
struct LoudHint : MessageOf<LoudHint, Hint> {};

// Notes the names of its listeners, in the order in which they hear something.
struct Listeners : Tracked {
    MessageDispatcher::Listener Named(char name) {
        return Bind([this, name](std::shared_ptr<const IMessage>) { heard += name; });
    }
    std::string heard;
};

TEST(ModuleMessages, ReachTheListenersThatTheModeChooses) {
    const std::pair<DispatchingMode, const char*> cases[] = {
        {DispatchingMode::DEFAULT, "any abc h"},
        {DispatchingMode::ALL_LISTENERS_BACKWARDS, "any cba h"},
        {DispatchingMode::ONLY_FIRST_LISTENER, "any a h"},
        {DispatchingMode::ONLY_LAST_LISTENER, "any c h"},
    };
    for (const auto& [mode, expected] : cases) {
        SCOPED_TRACE(expected);
        Listeners all;
        MessageDispatcher dispatcher;
        const auto says = [&all](const char* text) {
            return all.Bind([&all, text] { all.heard += text; });
        };
        dispatcher.AddListener<Hint>(says(" h"));
        dispatcher.AddListener<IMessage>(says("any "));
        for (const char name : {'a', 'b', 'c'})
            dispatcher.AddListener<LoudHint>(all.Named(name));
        dispatcher.Dispatch(LoudHint(), mode);
        EXPECT_EQ(all.heard, expected);
    }
}

TEST(ModuleMessages, SkipListenersThatAreGone) {
    Listeners all;
    MessageDispatcher dispatcher;
    const auto first = all.Named('a');
    dispatcher.AddListener<Hint>(first);
    dispatcher.AddListener<Hint>(first);
    dispatcher.AddListener<Hint>(all.Named('b'));
    dispatcher.RemoveListener<Hint>(first);
    {
        Listeners shortLived;
        dispatcher.AddListener<Hint>(shortLived.Named('x'));
    }
    dispatcher.Dispatch(Hint());
    dispatcher.Dispatch(Hint(), DispatchingMode::ONLY_LAST_LISTENER);
    EXPECT_EQ(all.heard, "abb");
}

TEST(ModuleMessages, WaitInTheQueueUntilTheyAreTaken) {
    const auto dispatcher = std::make_shared<MessageDispatcher>();
    MessageQueue queue(dispatcher);
    queue.Subscribe<Hint>();
    dispatcher->Dispatch(Hint());
    dispatcher->Dispatch(LoudHint());
    int seen = 0;
    const auto count = [&seen](const Hint&) { ++seen; };
    queue.ProcessFirst<Hint>(count);
    EXPECT_EQ(seen, 1);
    EXPECT_EQ(queue.GetAll<Hint>().size(), 2u);
    queue.Remove<Hint>(queue.GetAll<Hint>().front());
    queue.ProcessAndRemoveAll<Hint>(count);
    EXPECT_EQ(seen, 2);
    EXPECT_TRUE(queue.GetAll<Hint>().empty());
}

TEST(ModuleValues, TellOnlyOfChanges) {
    Listeners all;
    Observable<int> value(3);
    value.AddListener(Callback<>(all.Bind([&all] { all.heard += '!'; })));
    value.AddListener(
        Callback<void(int)>(all.Bind([&all](int now) { all.heard += std::to_string(now); })));
    value.SetValue(3);
    value.SetValue(4);
    EXPECT_EQ(all.heard, "4!");
}

struct Notes : ILog {
    void Assert(bool condition, const std::string& message) override {
        if (!condition)
            text += message;
    }
    void Write(Severity, const std::string& message) override { text += message + "\n"; }
    std::string text;
};

TEST(ModuleLogs, LetThroughWhatMattersEnough) {
    const std::pair<Severity, const char*> cases[] = {
        {Severity::NOT_SPECIFIED, "[camp] 1\n[camp] 2\n[camp] 3\n"},
        {Severity::WARNINGS, "[camp] 2\n[camp] 3\n"},
        {Severity::ERRORS, "[camp] 3\n"},
        {Severity::MUTE, ""},
    };
    for (const auto& [severity, expected] : cases) {
        const auto notes = std::make_shared<Notes>();
        LogRegistry registry;
        registry.SetDefault(notes);
        registry.SetSeverity("camp", severity); // the channel does not exist yet
        const auto channel = registry.Get("camp");
        channel->Log("1");
        channel->LogWarningFormat("{0}", 2);
        channel->LogError("3");
        EXPECT_EQ(notes->text, expected);
    }
}

} // namespace
} // namespace Kwy::Modules
