/*
 * Makes widgets in bubbles that come and go findable by key. While registered, it collects the
 * panel's bubbles: Add stores each target under its key and registers this object for that key,
 * GetThis returns the stored target, and Remove undoes both.
 */
#include "base/Describe.h"
#include "screens/hall/GreatHallPanel.h"
#include "ui/locks/TutorialUniqueComponent.h"

/// Assigns keys to the widgets in the bubbles above the great hall's heroes for hire. The keys end with the hero's
/// category: "hall_bubble_premium" or "hall_bubble_ordinary".
class GreatHallBubblesTarget final : public TutorialUniqueComponent {
public:
    using TutorialUniqueComponent::Deregister, TutorialUniqueComponent::Register;
    void Register() override {
        m_panel->StartBubblesCollection(Method<&GreatHallBubblesTarget::Add>(this),
                                        Method<&GreatHallBubblesTarget::Remove>(this));
    }
    void Deregister() override {
        // The panel may be gone before this component, and then there is no collection to stop.
        if (m_panel)
            m_panel->StopBubblesCollection(Method<&GreatHallBubblesTarget::Add>(this),
                                           Method<&GreatHallBubblesTarget::Remove>(this));
    }
    /// Throws KeyNotFoundException if there is no such bubble.
    Target GetThis(const std::string& key) override { return m_targets[key]; }
    RECORD(GreatHallBubblesTarget)

private:
    std::string KeyOf(const CharacterBubbleBehaviour& bubble, const Target& target) const {
        // Add and Remove both compute the key, so a bubble's hero must keep the same category in
        // between.
        const bool isPremium = IsPremiumCharacter(bubble.CharacterDesc()->Type);
        return UniqueKey() + "_" + target->UniqueKey() + (isPremium ? "_premium" : "_ordinary");
    }
    void Add(CharacterBubbleBehaviour& bubble) {
        for (const Target& target : GetAllIn(bubble.GetObject())) {
            const std::string key = KeyOf(bubble, target);
            // Stored before the key is registered, because a listener may call GetThis during
            // registration. A second bubble with the same key replaces the first one's target.
            m_targets.GetOrAdd(key) = target;
            Register(key, *this);
        }
    }
    void Remove(CharacterBubbleBehaviour& bubble) {
        for (const Target& target : GetAllIn(bubble.GetObject())) {
            const std::string key = KeyOf(bubble, target);
            m_targets.Remove(key);
            Deregister(key, *this);
        }
    }

    engine::Handle<GreatHallPanel> m_panel;
    BXDictionary<std::string, Target> m_targets;
};
DESCRIBE(GreatHallBubblesTarget, Base<TutorialUniqueComponent>, m_panel)
