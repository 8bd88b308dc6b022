/*
 * Moves weapons between a character's hands and its two hidden slots, and derives from the hands
 * the arming type that selects the animation set. AttachWeapon and DetachWeapon do the basic moves
 * and fire the events, and the other methods combine them. AttachThrowable puts the present
 * weapons away and takes the throwable; DropWeapon later removes it and lets SwitchHiddenWeapons
 * bring them back. The arming type is stored, so it follows the hands when UpdateArmingType runs,
 * not by itself.
 */
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Grail.h"
#include "game/characters/CharacterHuman.h"

// The weapons that a character carries, in its hands or put away.

using BX::Core::Assert;

// The right hand decides first, and the left one matters there just for shields and a second
// sword: a sword with an axe on the left gives Sword. With Number on the right, the left hand
// decides alone. Two empty hands reach the last default, which reports them and falls back to
// Torch.
CharacterHuman::ArmingType CharacterHuman::GetArmingType(WeaponType left, WeaponType right) {
    const auto reportWrongWeapon = [](const std::string& message, ArmingType fallback) {
        Assert::Throw(message);
        return fallback;
    };
    switch (right) {
    case WeaponType::Sword:
        return left == WeaponType::Sword    ? ArmingType::SwordSword
               : left == WeaponType::Shield ? ArmingType::SwordShield
                                            : ArmingType::Sword;
    case WeaponType::Spear:
        if (left == WeaponType::Shield) return ArmingType::SpearShield;
        return reportWrongWeapon("Arming type spear " + base::EnumText(left), ArmingType::Number);
    case WeaponType::Shield: return reportWrongWeapon("Shield must be in left hand!", ArmingType::Number);
    case WeaponType::Axe: return left == WeaponType::Shield ? ArmingType::AxeShield : ArmingType::Axe;
    case WeaponType::Torch: return ArmingType::Torch;
    case WeaponType::Javelin: return ArmingType::Javelin;
    case WeaponType::Staff: return ArmingType::Staff;
    case WeaponType::Number: break; // no weapon
    default: return reportWrongWeapon("unknown weapon type in right hand " + base::EnumText(right), ArmingType::Torch);
    }
    switch (left) {
    case WeaponType::Sword: return ArmingType::Sword;
    case WeaponType::Axe: return ArmingType::Axe;
    case WeaponType::Torch: return ArmingType::Torch;
    case WeaponType::Pitchfork: return ArmingType::Pitchfork;
    case WeaponType::Staff: return ArmingType::Staff;
    default: return reportWrongWeapon("Wrong left weapon " + base::EnumText(left), ArmingType::Torch);
    }
}

/// Returns the number of a set of animations, not an ArmingType.
int32_t CharacterHuman::GetArmingTypeByName(std::string_view name) {
    if (name == "Torch") return 1;
    if (name == "Main") return 0;
    Assert::Throw("Unknown arming type name '" + std::string(name) + "'!");
    // Equal to GetArmingTypeNumber(), so it lies one past the last valid set.
    return 2;
}

void CharacterHuman::UpdateArmingType() {
    const auto typeOf = [](const base::Ptr<Weapon>& weapon) {
        return weapon ? weapon->WeaponType() : WeaponType::Number;
    };
    ArmingType type;
    if (ViewType == CharacterViewType::Priest) {
        // Without the grail, priests use other animations.
        const auto grail = Grail::FindInBattle();
        type = grail && grail->IsAttachedToPriest() ? ArmingType::Sword : ArmingType::Torch;
    } else {
        type = GetArmingType(typeOf(LeftWeapon), typeOf(RightWeapon));
    }
    // Stores the new type and compares the old one, so that an unchanged type doesn't switch the
    // animations again. Going from Sword to Axe does switch, though both use set 0.
    if (std::exchange(m_armingType, type) == type) return;
    const int32_t animationSet = type == ArmingType::Torch ? 1 : 0;
    ComboController().SwichMode(animationSet);
    m_locomotion->SwitchAnimationsInSwitchTask(animationSet);
}

void CharacterHuman::AttachWeapon(Weapon& weapon, WeaponHandType hand, bool updateArmingType) {
    switch (hand) {
    case WeaponHandType::Right:
        DetachWeapon(RightWeapon);
        RightWeapon = &weapon;
        break;
    case WeaponHandType::Left:
        DetachWeapon(LeftWeapon);
        LeftWeapon = &weapon;
        break;
    case WeaponHandType::HiddenMain: AttachHidenWeapon(weapon); break;
    case WeaponHandType::HiddenSecondary: AttachHiddenSecondaryWeapon(weapon); break;
    default: Assert::Throw("Unknown hand type " + base::EnumText(hand));
    }
    weapon.Attach(*this);
    if (updateArmingType) UpdateArmingType();
    EventAttachWeapon.SafeInvoke(*this, weapon, /*isDouble*/ false);
}

// The pointer is taken by value because callers pass RightWeapon or LeftWeapon itself. With a
// reference, clearing the hand would also null the parameter before the last event uses it. The
// arming type isn't updated here.
void CharacterHuman::DetachWeapon(base::Ptr<Weapon> weapon) {
    if (!weapon) return;
    EventBeforeDetachWeapon.SafeInvoke(*this, *weapon);
    for (auto* hand : {&RightWeapon, &LeftWeapon})
        if (*hand == weapon) {
            weapon->Detach();
            *hand = nullptr;
            break;
        }
    EventAfterDetachWeapon.SafeInvoke(*this, *weapon);
}

// Slot and HidenOwner form a two-way link that DetachHidenWeapon undoes. An earlier weapon in the
// slot would keep its HidenOwner, so the slot must be empty.
void CharacterHuman::AttachHidenWeapon(Weapon& weapon) {
    HidenWeapon = &weapon;
    weapon.HidenOwner = this;
}

void CharacterHuman::AttachHiddenSecondaryWeapon(Weapon& weapon) {
    HiddenSecondaryWeapon = &weapon;
    weapon.HidenOwner = this;
}

void CharacterHuman::DetachHidenWeapon() {
    if (HidenWeapon) HidenWeapon->HidenOwner = nullptr;
    HidenWeapon = nullptr;
}

void CharacterHuman::DetachHiddenSecondaryWeapon() {
    if (HiddenSecondaryWeapon) HiddenSecondaryWeapon->HidenOwner = nullptr;
    HiddenSecondaryWeapon = nullptr;
}

namespace {

WeaponHandType HandOf(const Weapon& weapon) {
    return weapon.IsRightHand() ? WeaponHandType::Right : WeaponHandType::Left;
}

}

void CharacterHuman::SwitchHiddenWeapons() {
    // The second weapon goes first and without an update, so that the arming type is computed when
    // both hands are filled. In the other order, the main weapon's update would see one sword of a
    // pair and leave the type at Sword. The local copy is needed because detaching clears the
    // member.
    if (const auto secondary = HiddenSecondaryWeapon; secondary && IsDualWielding(ViewType)) {
        DetachHiddenSecondaryWeapon();
        AttachWeapon(*secondary, HandOf(*secondary), /*updateArmingType*/ false);
    }
    // A character that only has a torch has no weapon put away.
    if (const auto hidden = HidenWeapon) {
        DetachHidenWeapon();
        AttachWeapon(*hidden, HandOf(*hidden), /*updateArmingType*/ true);
    }
}

void CharacterHuman::RestoreHidenWeapon() {
    DetachWeapon(MainWeapon());
    // There must be a hidden weapon, because it's dereferenced below without a check.
    const auto hidden = HidenWeapon;
    DetachHidenWeapon();
    AttachWeapon(*hidden, HandOf(*hidden), /*updateArmingType*/ true);
}

void CharacterHuman::RestoreHiddenSecondaryWeapon() {
    DetachWeapon(MainWeapon() == RightWeapon ? LeftWeapon : RightWeapon);
    const auto hidden = HiddenSecondaryWeapon;
    DetachHiddenSecondaryWeapon();
    AttachWeapon(*hidden, HandOf(*hidden), /*updateArmingType*/ true);
}

void CharacterHuman::AttachThrowable(Weapon& weapon) {
    const auto putAway = [this](base::Ptr<Weapon> weaponInHand, WeaponHandType hand) {
        const bool isRight = weaponInHand->IsRightHand();
        DetachWeapon(weaponInHand);
        if (weaponInHand->IsTorch()) return; // a detached torch disappears
        AttachWeapon(*weaponInHand, hand, /*updateArmingType*/ false);
        weaponInHand->SetRightHand(isRight); // the hand to which it returns; AttachWeapon has reset it
    };
    if (MainWeapon()) putAway(MainWeapon(), WeaponHandType::HiddenMain);
    // The main weapon has left its hand by now, so a weapon still on the left is the second of a
    // pair. Other characters keep their left weapon, such as a shield: with a javelin on the
    // right, the type is then Javelin.
    if (LeftWeapon && IsDualWielding(ViewType)) putAway(LeftWeapon, WeaponHandType::HiddenSecondary);
    AttachWeapon(weapon, IsLeftHanded(ViewType) ? WeaponHandType::Left : WeaponHandType::Right,
                 /*updateArmingType*/ true);
}

void CharacterHuman::AttachTorch(Weapon& torch) {
    torch.SetDamage(Rules().TorchDamage);
    AttachThrowable(torch);
}

void CharacterHuman::DropWeapon() {
    const auto thrown = MainWeapon();
    // If the hidden weapon belongs in the same hand, attaching it detaches the thrown one.
    if (thrown && (!HidenWeapon || thrown->IsRightHand() != HidenWeapon->IsRightHand())) DetachWeapon(thrown);
    // With nothing hidden, this attaches nothing and the arming type keeps its last value.
    SwitchHiddenWeapons();
}

void CharacterHuman::TryDropFire(bool createTorch) {
    if (m_armingType == ArmingType::Number || !HasTorch()) return;
    DropWeapon();
    const auto listener = GameProgram().SceneController()->ScenarioManager()->Listener;
    // The torch has left the hand by now in either case. A new one is requested for the ground
    // just where the battle logic runs locally.
    if (!createTorch || !GameProgram().IsLocalBattleLogic() || !listener) return;
    TorchRespawnData torch;
    torch.UID = Battle().TargetController->ReserveTargetUID();
    torch.Position = DropLootPosition();
    torch.Rotation = Rotation();
    torch.ScenarioInteractivePointId = NoUID;
    torch.Name = "torch";
    torch.CooldownTime = Rules().TorchCooldownTime;
    torch.AliveTime = Rules().TorchAliveTime;
    listener->OnRespawnInteractivObject(torch);
}
