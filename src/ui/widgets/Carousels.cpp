#include "ui/widgets/Carousels.h"

#include "engine/Widgets.h"

#include <algorithm>

namespace Larkvane::UI {

using Kwy::Wiring;

REGISTER_COMPONENT(TwoButtonsRangeCarousel);

void TwoButtonsRangeCarousel::Wire(Wiring& w) {
    WIRE(previousElement, elementText, nextElement);
    WIRE_OPTIONAL(loopEnabled, firstNumber, lastNumber, increment, currentElement, activeButton,
                  unactiveButton, nextButtonImage, prevButtonImage);
}

void TwoButtonsRangeCarousel::OnEnable() {
    if (previousElement)
        previousElement->clicked = Bind([this] { GoToPreviousElement(); });
    if (nextElement)
        nextElement->clicked = Bind([this] { GoToNextElement(); });
    StepTo(currentElement);
}

void TwoButtonsRangeCarousel::SetLimits(int first, int last, int step) {
    firstNumber = first;
    lastNumber = last;
    increment = step;
}

void TwoButtonsRangeCarousel::SetCurrentElement(int number) {
    currentElement = std::max(firstNumber, std::min(number, lastNumber));
    Show();
}

void TwoButtonsRangeCarousel::StepTo(int number) {
    currentElement = number;
    Show();
    onElementChange(currentElement);
}

void TwoButtonsRangeCarousel::GoToNextElement() {
    const int next = currentElement + increment;
    StepTo(next <= lastNumber ? next : loopEnabled ? firstNumber : lastNumber);
}

void TwoButtonsRangeCarousel::GoToPreviousElement() {
    const int previous = currentElement - increment;
    StepTo(previous >= firstNumber ? previous : loopEnabled ? lastNumber : firstNumber);
}

// At either end of the range the button that leads further looks disabled. Tapping it changes
// nothing.
void TwoButtonsRangeCarousel::Show() {
    if (elementText)
        elementText->text = std::to_string(currentElement);
    if (loopEnabled)
        return;
    if (nextButtonImage)
        nextButtonImage->sprite = currentElement < lastNumber ? activeButton : unactiveButton;
    if (prevButtonImage)
        prevButtonImage->sprite = currentElement > firstNumber ? activeButton : unactiveButton;
}

void TextCarousel::Wire(Wiring& w) {
    WIRE(previousElement, elementText, nextElement);
}

void TextCarousel::ShowElements() {
    if (previousElement)
        previousElement->clicked = Bind([this] { GoToPreviousElement(); });
    if (nextElement)
        nextElement->clicked = Bind([this] { GoToNextElement(); });
    SetCurrentElement(std::clamp(currentElement, 0, std::max(0, Count() - 1)));
}

void TextCarousel::SetCurrentElement(int index) {
    currentElement = index;
    if (elementText && index >= 0 && index < Count())
        elementText->text = SetTextWithRepacedUnderscore(TextAt(index));
}

std::string TextCarousel::SetTextWithRepacedUnderscore(std::string text) {
    std::replace(text.begin(), text.end(), '_', ' ');
    return text;
}

void TextCarousel::GoToNextElement() {
    if (Count() > 0)
        SetCurrentElement((currentElement + 1) % Count());
}

void TextCarousel::GoToPreviousElement() {
    if (Count() > 0)
        SetCurrentElement((currentElement + Count() - 1) % Count());
}

} // namespace Larkvane::UI
