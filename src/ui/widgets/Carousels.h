#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"

namespace Larkvane::UI {

// A number between two buttons that step through a range.
class TwoButtonsRangeCarousel : public Kwy::Component {
public:
    Kwy::Callback<void(int number)> onElementChange; // after each tap, and when it appears

    int CurrentElement() const { return currentElement; }
    void SetCurrentElement(int number); // brought into the range, without a call
    void SetLimits(int first, int last, int step);
    void GoToNextElement();
    void GoToPreviousElement();

protected:
    void Wire(Kwy::Wiring& w) override;
    void OnEnable() override;

private:
    void StepTo(int number);
    void Show();
    Kwy::Ref<Kwy::Button> previousElement, nextElement;
    Kwy::Ref<Kwy::Text> elementText;
    Kwy::Ref<Kwy::Image> nextButtonImage, prevButtonImage;
    Kwy::PicturePtr activeButton, unactiveButton;
    bool loopEnabled = false; // the ends lead to each other
    int firstNumber = 0, lastNumber = 1, increment = 1;
    int currentElement = 0;
};

// A word between two buttons that lead around a list. TwoButtonsTextCarousel knows what each word
// stands for.
class TextCarousel : public Kwy::Component {
public:
    void SetCurrentElement(int index);
    void GoToNextElement();
    void GoToPreviousElement();
    // Names of places have underscores in tables, and blanks where they are shown.
    static std::string SetTextWithRepacedUnderscore(std::string text);

protected:
    void Wire(Kwy::Wiring& w) override;
    void OnEnable() override { ShowElements(); }
    void ShowElements(); // after they have changed
    virtual int Count() const = 0;
    virtual std::string TextAt(int index) const = 0;
    int currentElement = 0;

private:
    Kwy::Ref<Kwy::Button> previousElement, nextElement;
    Kwy::Ref<Kwy::Text> elementText;
};

inline std::string TextOfElement(const std::string& element) {
    return element;
}

// For any type with a function TextOfElement beside it.
template <typename Element>
class TwoButtonsTextCarousel : public TextCarousel {
public:
    // Only while there are elements.
    const Element& CurrentElement() const { return elements.at(currentElement); }
    void SetElements(std::vector<Element> all) {
        elements = std::move(all);
        ShowElements();
    }

protected:
    int Count() const override { return int(elements.size()); }
    std::string TextAt(int index) const override { return TextOfElement(elements[index]); }

private:
    std::vector<Element> elements;
};

} // namespace Larkvane::UI
