#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageEvents.h"
#include "tutorial/steps/PointingStep.h"
#include "tutorial/steps/UnlockedControls.h"

/// Guides the player to choose a name, and optionally another avatar. Waits until the host has accepted the name.
class AuthorizationTutorialAction final : public PointingStep {
    void OnShowing() override {
        m_shownKeys.Track(Method<&AuthorizationTutorialAction::OnRegister>(this),
                          Method<&AuthorizationTutorialAction::OnDeregister>(this));
        m_shownSubscriptions.Add(PlayerEvents().EventChangeNameAnswer, [this](TextMessage error, const std::string&) {
            if (error == TextMessage::None) StartHide();
        });
    }
    void OnRegister(std::string key, TutorialKeyTracker::Component component) {
        if (ShouldUnlock(key)) m_unlockedControls.Unlock(key, component);
        if (key == m_okButtonMarkerKey) SetHints(true);
        if (key == m_okButtonMarkerKey || key == m_mbButtonMarkerKey) PointAt(key, component);
    }
    void OnDeregister(std::string key, TutorialKeyTracker::Component) {
        if (key == m_mbButtonMarkerKey) StopPointingAt(key);
        if (key == m_okButtonMarkerKey) {
            SetHints(false);
            StopPointing();
        }
        m_unlockedControls.Restore(key);
    }
    bool ShouldUnlock(const std::string& key) const {
        return m_keysForEnable.Contains(key) || key.find(m_avatarScrollItemKeyPrefix) != std::string::npos;
    }
    void SetHints(bool areShown) const {
        for (const auto& hint : m_dialogObjects) hint->SetActive(areShown);
    }
    RECORD(AuthorizationTutorialAction)

private:
    BXList<std::string> m_keysForEnable;
    std::string m_avatarScrollItemKeyPrefix; // part of the keys of the avatars; an empty string matches all keys
    std::string m_okButtonMarkerKey, m_mbButtonMarkerKey; // on the profile, and on the board that asks for the name
    BXList<engine::Handle<engine::SceneObject>> m_dialogObjects; // shown while the button on the profile exists
    UnlockedControls m_unlockedControls;
};
DESCRIBE(AuthorizationTutorialAction, Base<PointingStep>, m_keysForEnable, m_avatarScrollItemKeyPrefix,
         m_okButtonMarkerKey, m_mbButtonMarkerKey, m_dialogObjects)
