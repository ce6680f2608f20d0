#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy {

// Shows a localized text on a label and follows a change of language. One that is switched on again
// after a change keeps its old text until the next.
class LocalizedBase : public Component {
public:
    std::string stringKey;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    virtual void ChangeText(const std::string& text) {}
    virtual void UpdateText();

private:
    Callback<> update;
};

class LocalizedText : public LocalizedBase {
protected:
    void Wire(Wiring& w) override;
    void ChangeText(const std::string& text) override;
    Ref<Text> label;
};

// The same for labels that know markup.
class LocalizedTextMesh : public LocalizedText {
protected:
    void ChangeText(const std::string& text) override;
};

// Each word on a line of its own.
class LocalizedTextMeshWordSplit : public LocalizedTextMesh {
protected:
    void ChangeText(const std::string& text) override;
};

// Several texts one after another; keys that do not begin with "ID_" are texts themselves.
class LocalizedTextMeshCombiner : public LocalizedTextMesh {
public:
    struct LocalizedString {
        std::string StringKey;
        bool isLocalizationId = false;
    };
    std::vector<LocalizedString> stringsToCombine;

protected:
    void Wire(Wiring& w) override;
    void UpdateText() override;
};

} // namespace Kwy
