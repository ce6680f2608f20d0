#pragma once

#include "engine/Names.h"

#include <utility>

namespace Kwy {

// The rows of an endless list: made from a few templates in turn, and kept for later numbers once
// they have left the view.
class RecycledRows {
public:
    int itemTypeStart = 0, itemTypeEnd = 0; // the templates of the first and of the last row

    // In the order of the file. Template 0 is the last one.
    void Use(std::vector<Template> templates);
    int TemplateCount() const { return int(templates.size()); }

    Object& AddAtEnd(Object& content, int number);
    Object& AddAtStart(Object& content, int number);
    void PutAwayFirst(Object& row);
    void PutAwayLast(Object& row);

    // The rows in view, each with the place of its pivot on the screen, in pixels. The content is a
    // Row or a Column, so one look at the layout serves them all.
    static std::vector<std::pair<Ref<Object>, Vector2>> InView(const Object& content);

    void Forget(); // begins again; rows in view stay where they are
    void DestroyAll();

private:
    Object& Take(Object& content, int type, int number);
    void PutAway(Object& row);
    int Next(int type) const { return (type + 1) % TemplateCount(); }
    int Previous(int type) const { return (type + TemplateCount() - 1) % TemplateCount(); }

    int inView = 0;
    std::vector<Template> templates;
    std::vector<std::string> names;             // of the templates
    std::vector<std::vector<Ref<Object>>> pool; // free rows, by template
    std::vector<Ref<Object>> newItems;          // all that were ever made
};

} // namespace Kwy
