#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class TwoStatesButton;

// Pages of one screen that lie over each other. One is shown at a time; its tab, if it has one, is
// the chosen one.
class PageView : public Component {
public:
    // On the page itself, which is shown and hidden as a whole.
    class Content;

    std::vector<Ref<Content>> contentList; // the index is a page's id
    Ref<Content> currentContent;
    int startedContentID = 0; // what the next Reset shows
    Callback<> PageChangedCallback;

    void Reset(bool toCurrentContent = false);
    void Change(const Ref<Content>& target);
    void GoTo(int id);
    int GetCurrentContentId() const; // -1: none

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
};

class PageView::Content : public Component {
public:
    Ref<TwoStatesButton> twoStatesButton;
    Ref<PageView> pageView;
    bool isActive = false;
    std::string label; // by which screens find the page and its tab

    void Build(PageView& owner);
    void Show(bool force = false); // fades in, or appears at once
    void Hide();

protected:
    void Wire(Wiring& w) override;

private:
    void onClick();
};

} // namespace Kwy
