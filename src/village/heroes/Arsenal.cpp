#include "village/heroes/Arsenal.h"

#include "game/data/kinds/CharacterKinds.h"

/// Everybody who speaks of the hero holds this one record.
void Arsenal::Add(CharacterDesc character) {
    struct Shared : base::Object {
        explicit Shared(CharacterDesc hero) : Hero(std::move(hero)) {}
        CharacterDesc Hero;
    };
    const auto shared = base::Make<Shared>(std::move(character));
    const base::Ref<CharacterDesc> hero(&shared->Hero, shared.Get());
    m_characters.Add(hero->DBID, hero);
    if (IsPremiumCharacter(hero->Type)) m_premiumCharacters.Add(hero->DBID, hero);
    (hero->OnDrakkar ? m_drakkarCharacters : m_raidCharacters).Add(hero->DBID, hero);
}

void Arsenal::SyncCharacters(const BXList<CharacterDesc>& characters) {
    for (Heroes* heroes : {&m_characters, &m_premiumCharacters, &m_drakkarCharacters, &m_raidCharacters})
        heroes->Clear();
    for (const CharacterDesc& character : characters) Add(character);
    EventCharactersChanged.SafeInvoke(m_characters);
}

void Arsenal::SyncCharacterLevelUps(const BXList<CharacterLevelUpDesc>& levelUps) {
    m_levelUps.Clear();
    for (const CharacterLevelUpDesc& levelUp : levelUps) m_levelUps.GetOrAdd(levelUp.CharacterID).Add(levelUp);
}

void Arsenal::AddValor(int32_t dbid, int32_t delta) {
    CharacterDesc& character = *m_characters[dbid];
    character.AddValor(delta);
    EventCharacterValorChanged.SafeInvoke(character);
}

bool Arsenal::HasCharacterOfType(CharacterType type) const {
    return std::ranges::any_of(m_characters, [&](auto& hero) { return hero.Value->Type == ToCharacterViewType(type); });
}

// ---- Still to come

void Arsenal::AddCharacter(const CharacterInfoDesc&, const Analytics::AddCharacterInfo&) {
    throw base::NotImplementedException();
}
void Arsenal::RemoveCharacter(int32_t) { throw base::NotImplementedException(); }
void Arsenal::MoveCharacters(const BXList<int32_t>&, const BXList<int32_t>&) { throw base::NotImplementedException(); }
int32_t Arsenal::CharactersCountWithMaxLevel() const { return 0; }
void Arsenal::StartCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>&,
                              const Handler<CharacterDesc&, float>&) {
    throw base::NotImplementedException();
}
void Arsenal::StopCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>&,
                             const Handler<CharacterDesc&, float>&) {
    throw base::NotImplementedException();
}
void Arsenal::SetHealthDiceValue(int32_t, int32_t) { throw base::NotImplementedException(); }
void Arsenal::SetDamageDiceValue(int32_t, int32_t) { throw base::NotImplementedException(); }
void Arsenal::SetAbility1DiceValue(int32_t, int32_t) { throw base::NotImplementedException(); }
void Arsenal::SetAbility2DiceValue(int32_t, int32_t) { throw base::NotImplementedException(); }
void Arsenal::IncreaseLevel(int32_t) { throw base::NotImplementedException(); }
void Arsenal::RethrowDice(int32_t, int32_t, int32_t, int32_t, int32_t, int32_t) {
    throw base::NotImplementedException();
}
void Arsenal::IncreaseAdditionalThrowDicesAttempts(int32_t) { throw base::NotImplementedException(); }
void Arsenal::IncreaseCurrentCharactersThrowDicesAttempts(int32_t) { throw base::NotImplementedException(); }
