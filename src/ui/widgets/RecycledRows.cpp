#include "ui/widgets/RecycledRows.h"

#include "base/Numbers.h"
#include "engine/Object.h"

#include <algorithm>

namespace Kwy {

void RecycledRows::Use(std::vector<Template> inFileOrder) {
    templates = std::move(inFileOrder);
    std::ranges::reverse(templates);
    names.assign(templates.size(), "");
    Forget();
}

void RecycledRows::Forget() {
    itemTypeStart = itemTypeEnd = inView = 0;
    pool.assign(templates.size(), {});
}

void RecycledRows::DestroyAll() {
    Forget();
    for (const Ref<Object>& row : std::exchange(newItems, {}))
        if (row)
            row->DestroyNow();
}

Object& RecycledRows::AddAtEnd(Object& content, int number) {
    itemTypeEnd = Next(itemTypeEnd);
    if (inView++ == 0)
        itemTypeStart = itemTypeEnd;
    Object& row = Take(content, itemTypeEnd, number);
    row.MoveToFront();
    return row;
}

Object& RecycledRows::AddAtStart(Object& content, int number) {
    itemTypeStart = Previous(itemTypeStart);
    if (inView++ == 0)
        itemTypeEnd = itemTypeStart;
    Object& row = Take(content, itemTypeStart, number);
    row.MoveToBack();
    return row;
}

void RecycledRows::PutAwayFirst(Object& row) {
    PutAway(row);
    itemTypeStart = Next(itemTypeStart);
}

void RecycledRows::PutAwayLast(Object& row) {
    PutAway(row);
    itemTypeEnd = Previous(itemTypeEnd);
}

std::vector<std::pair<Ref<Object>, Vector2>> RecycledRows::InView(const Object& content) {
    const Transform toScreen = content.ToScreen();
    const Rect area = content.Area();
    std::vector<std::pair<Ref<Object>, Vector2>> all;
    for (const auto& row : content.Children())
        if (row->IsSwitchedOn())
            all.emplace_back(row.get(), toScreen * (Vector2{area.x, area.y} + row->Position()));
    return all;
}

// The depth of a row is never drawn, so it holds the number of the row's template.
Object& RecycledRows::Take(Object& content, int type, int number) {
    Object* row = nullptr;
    while (!row && !pool[type].empty()) {
        row = pool[type].back().Get();
        pool[type].pop_back();
    }
    if (!row) {
        row = &templates[type].Make(content);
        names[type] = row->name;
        Place place = row->GetPlace();
        place.depth = float(type);
        row->SetPlace(place);
        newItems.push_back(row);
    }
    row->name = names[type] + "(" + std::to_string(number) + ") T" + std::to_string(type);
    row->SetActive(true);
    return *row;
}

// Hides a row and moves it between those in view, so that the first and the last child are always
// shown.
void RecycledRows::PutAway(Object& row) {
    --inView;
    pool[Nearest(row.GetPlace().depth)].push_back(&row);
    row.SetIndex(int(Nearest(double(row.Parent()->Children().size()) * 0.5)));
    row.SetActive(false);
}

} // namespace Kwy
