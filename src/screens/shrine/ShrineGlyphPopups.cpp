/*
 * Shows short messages about crafted glyphs with a fixed pool of popups, all created in OnInit.
 * Show moves a popup from the idle list to the end of the active one, and Tick moves it back when
 * its animation has ended.
 */
#include "screens/shrine/ShrineGlyphPopups.h"

#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "engine/template/Instantiate.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ShrineGlyphPopup, Base<engine::Component>, _animator, _label)
DESCRIBE(ShrineGlyphPopupQueue, Base<UIBehaviourBase>, _prototype, _spawnPoint, _maxPopupAmount)

void ShrineGlyphPopup::Show(const std::string& text) {
    GetObject().SetActive(true);
    _label->SetText(text);
    const std::string clip = _animator->Clip->Name();
    // A popup that is taken over may still be playing, so its clip is rewound to start again.
    _animator->State(clip)->Time = 0;
    _animator->Play(clip);
}

bool ShrineGlyphPopup::IsFinished() const { return !_animator->State(_animator->Clip->Name())->IsPlaying(); }

void ShrineGlyphPopupQueue::OnInit() {
    for (int32_t i = 0; i < _maxPopupAmount; ++i) {
        engine::SceneObject& popup = engine::Instantiate(*_prototype, {.Parent = _spawnPoint});
        popup.SetActive(false);
        _idlePopups.Add(*popup.Get<ShrineGlyphPopup>());
    }
}

void ShrineGlyphPopupQueue::OnDeInit() {
    for (Popups* popups : {&_idlePopups, &_activePopups}) {
        // The handle is checked, since the popup may already have been destroyed.
        for (const auto& popup : *popups)
            if (popup) engine::Destroy(popup->GetObject());
        popups->Clear();
    }
}

void ShrineGlyphPopupQueue::Show(CharacterEffectType glyph, int32_t count) {
    // With three popups, a fourth message in quick succession finds no idle one and takes over the
    // first active popup, which is the oldest.
    Popups& source = _idlePopups.empty() ? _activePopups : _idlePopups;
    // Both lists are empty if _maxPopupAmount is 0, or after OnDeInit.
    if (source.empty()) return;
    const auto popup = source[0];
    source.RemoveAt(0);
    popup->Show(base::Format("+ {0} {1}", count, TextProvider::Get(ProductType::Glyph, glyph)));
    _activePopups.Add(popup);
}

void ShrineGlyphPopupQueue::Tick() {
    // Runs backwards, so that RemoveAt doesn't shift entries that are still to be visited.
    for (int32_t i = _activePopups.Count(); i-- > 0;) {
        const auto popup = _activePopups[i];
        if (!popup->IsFinished()) continue;
        popup->GetObject().SetActive(false);
        _activePopups.RemoveAt(i);
        _idlePopups.Add(popup);
    }
}

}
