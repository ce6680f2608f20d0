#include "base/Log.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/TransitionScreen.h"

namespace Kwy {

// A transition screen that lets the next one load what it shows before it goes on.
class TransitionScreenLoader : public TransitionScreen {
public:
    void TransitionIn() override {
        TransitionScreen::TransitionIn();
        info = object->Find<Text>();
        if (info && screenModel)
            info->text = "LOADING EVENT " + screenModel->origin;
    }
    void afterTransitionIn() override { startLoad({}); }
    void startLoad(Callback<>) override {
        Log::Warning("TransitionScreenLoader startLoad to" +
                     (nextScreen ? nextScreen->label : std::string()));
        if (nextScreen)
            nextScreen->startLoad(Bind([this] { onLoadComplete(); }));
    }
    void onLoadComplete() override {
        Log::Warning("TransitionScreenLoader onLoadComplete");
        TransitionScreen::afterTransitionIn();
    }
    void Build() override {
        Log::Warning("TransitionScreenLoader BUILD");
        TransitionScreen::Build();
    }

private:
    Ref<Text> info;
};

REGISTER_COMPONENT(TransitionScreenLoader);

} // namespace Kwy
