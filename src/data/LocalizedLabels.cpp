#include "data/LocalizedLabels.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(LocalizedText);
REGISTER_COMPONENT(LocalizedTextMesh);
REGISTER_COMPONENT(LocalizedTextMeshWordSplit);
REGISTER_COMPONENT(LocalizedTextMeshCombiner);

void LocalizedBase::Wire(Wiring& w) {
    WIRE_OPTIONAL(stringKey);
}

void LocalizedBase::OnEnable() {
    update = Bind([this] { UpdateText(); });
    LocalizationManager::Instance().OnLanguageChanged.Add(update);
}

void LocalizedBase::OnStart() {
    UpdateText();
}

void LocalizedBase::OnDisable() {
    if (LocalizationManager* manager = LocalizationManager::InstanceOrNone())
        manager->OnLanguageChanged.Remove(update);
}

void LocalizedBase::UpdateText() {
    ChangeText(Localized(stringKey));
}

void LocalizedText::Wire(Wiring& w) {
    LocalizedBase::Wire(w);
    WIRE_OPTIONAL(label);
    if (!label)
        label = object->Get<Text>();
}

void LocalizedText::ChangeText(const std::string& text) {
    if (label)
        label->text = text;
}

void LocalizedTextMesh::ChangeText(const std::string& text) {
    LocalizedText::ChangeText(text);
    if (!label)
        return;
    const Place& place = label->object->GetPlace();
    label->object->SetAnchors(place.anchorMin, place.anchorMax - Vector2{0.0001f, 0});
}

void LocalizedTextMeshWordSplit::ChangeText(const std::string& text) {
    LocalizedTextMesh::ChangeText(ReplaceAll(text, " ", "\n"));
}

void LocalizedTextMeshCombiner::Wire(Wiring& w) {
    LocalizedTextMesh::Wire(w);
    std::vector<std::string> keys;
    w.Optional("stringsToCombine", keys);
    for (std::string& key : keys) {
        const bool isId = key.starts_with("ID_");
        stringsToCombine.push_back({std::move(key), isId});
    }
}

void LocalizedTextMeshCombiner::UpdateText() {
    std::string joined;
    for (const LocalizedString& one : stringsToCombine)
        joined += one.isLocalizationId ? Localized(one.StringKey)
                                       : ReplaceAll(one.StringKey, "\\n", "\n");
    ChangeText(joined);
}

} // namespace Kwy
