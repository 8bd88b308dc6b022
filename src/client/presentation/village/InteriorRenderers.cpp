#include "client/presentation/village/InteriorRenderers.h"

#include "app/assets/AssetProvider.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/clans/ClanController.h"
#include "client/presentation/village/ExteriorRenderers.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/PlayersVillage.h"
#include "core/utils/RandomUtils.h"
#include "engine/physics/Collider.h"
#include "engine/routine/VisualRoutine.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"

using BX::Core::RandomUtils;

DESCRIBE(DrakkarInteriorRenderer, Base<VillageBuildingInteriorRenderer>, m_characterSpawnPoints, m_headBubbleTransform,
         m_seaSound)
DESCRIBE(SmithyInteriorRenderer, Base<VillageBuildingInteriorRenderer>, m_SmithsSpawnPoints, m_smithyFires,
         m_effectSmithyCandle, m_embientSound)
DESCRIBE(GreatHallInteriorRenderer, Base<VillageBuildingInteriorRenderer>, m_skaldSlot, m_hevdingSlot, m_brynhildrSlot,
         m_mainCameraFOV, m_effectGreathallHaze, m_greathallFires, m_effectGreathallCandle, m_effectCharacterAppear,
         m_greathallThemeSound, m_greathallEmbient)
DESCRIBE(ShrineInteriorRenderer, Base<VillageBuildingInteriorRenderer>, m_shamanSpawnPoint, m_disabledRunetables,
         m_enabledRunetables, m_effectShrineSmoke, m_effectsGlyphProductionStart, m_effectsGlyphProduction,
         m_embientIdleSound, m_embientIdleSoundFadeTime, m_embientWorkSound, m_embientWorkSoundFadeTime,
         m_startWorkSound, m_finishWorkSound, m_diffusionDustSound, m_workEndCrossfadeTime)
DESCRIBE(ShipyardInteriorRenderer, Base<VillageBuildingInteriorRenderer>, m_shipman, m_upgradingSound)
DESCRIBE(ClanHallInteriorRenderer, Base<VillageBuildingInteriorRenderer>, _charactersDummy)
DESCRIBE(KnorrInteriorRenderer, Base<VillageBuildingInteriorRenderer>, m_seaSound)
DESCRIBE(TingInteriorRenderer, Base<VillageBuildingInteriorRenderer>, m_tingThemeSound)

static engine::SceneObject& LoadPerson(const std::string& name, engine::SceneObject& parent) {
    engine::SceneObject& person =
        *AssetProvider::Instance().LoadSceneObject("templates/characters/village/" + name, LoadingParams::Default,
                                                   {.Parent = parent, .WorldPositionStays = false});
    person.SetLocalPosition({});
    person.SetLocalRotation(Quaternion::identity);
    person.SetLocalScale({1, 1, 1});
    return person;
}

static void SetCollidersOn(const VillageBuildingRenderer& exterior, bool areOn) {
    for (const auto& collider : exterior.GetObject().GetAllInChildren<engine::Collider>(engine::Inactive::Included))
        collider->SetOn(areOn);
}

// ---- The ship

void DrakkarInteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                   ::VillageBuilding& building) {
    VillageBuildingInteriorRenderer::Init(village, buildings, building);
    m_subscriptions.Add(building.VillageController().Arsenal().EventCharactersChanged,
                        Method<&DrakkarInteriorRenderer::OnCharactersCountChanged>(this));
}

void DrakkarInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    for (const Sailor& sailor : m_characters) Idle(sailor);
    m_seaSound.TryPlay();
    OnExteriorReplaced(exterior);
}
void DrakkarInteriorRenderer::OnExteriorReplaced(VillageBuildingRenderer& exterior) {
    SetCollidersOn(exterior, false);
    const auto& spawnPoint =
        dynamic_cast<DrakkarExteriorRenderer&>(exterior).VillageDrakkarRenderer().HeadBubbleSpawnPoint();
    if (m_headBubbleTransform && spawnPoint) m_headBubbleTransform->SetPosition(spawnPoint->Position());
}
void DrakkarInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    SetCollidersOn(exterior, true);
    m_seaSound.Stop();
    VillageBuildingInteriorRenderer::Hide(exterior);
}

/// The base class only assigns its slots when the player enters. If the heroes change later, those without a slot get
/// random places in m_characterSpawnPoints: premium heroes first, then those who can throw dice, then all others, the
/// highest level first.
void DrakkarInteriorRenderer::OnCharactersCountChanged(const Heroes& heroes) {
    for (const Sailor& sailor : std::exchange(m_characters, {})) engine::Destroy(sailor.Animation->GetObject());
    const auto rank = [](const CharacterDesc& hero) {
        if (IsPremiumCharacter(hero.Type)) return std::pair(2, 0);
        return hero.CanIncreaseParamsCount > 0 ? std::pair(1, 0) : std::pair(0, hero.Level());
    };
    const auto hasSlot = [this](int32_t id) {
        return CharacterSlots().Exists(
            [id](const auto& slot) { return slot->CharacterDesc && slot->CharacterDesc->DBID == id; });
    };
    BXList<base::Ref<CharacterDesc>> crew;
    for (const auto& [id, hero] : heroes)
        if (!hasSlot(id)) crew.Add(hero);
    std::ranges::stable_sort(crew, std::greater(), [&](const auto& hero) { return rank(*hero); });
    auto freeSpawnPoints = m_characterSpawnPoints;
    for (const auto& hero : crew) {
        if (freeSpawnPoints.empty()) return;
        const auto spawnPoint = RandomUtils::GetRandomElement(freeSpawnPoints);
        InstantiateCharacter(*spawnPoint, hero);
        freeSpawnPoints.Remove(spawnPoint);
    }
}
void DrakkarInteriorRenderer::InstantiateCharacter(engine::SceneObject& spawnPoint,
                                                   const base::Ref<CharacterDesc>& hero) {
    engine::SceneObject& model = LoadPerson(base::ToLower(base::EnumText(hero->Type)), spawnPoint);
    model.SetLayerWithChildren(spawnPoint.Layer());
    Idle(m_characters.Add({model.GetInChildren<engine::Animation>(engine::Inactive::Included), hero}));
}
void DrakkarInteriorRenderer::Idle(const Sailor& sailor) {
    PlayFromRandomTime(*sailor.Animation,
                       ZR_Client::Utils::StringUtils::GetAnimationPrefix(sailor.Hero->Type) + "_greathall_idle");
}

// ---- The smithy

void SmithyInteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                  ::VillageBuilding& building) {
    VillageBuildingInteriorRenderer::Init(village, buildings, building);
    auto& smithy = dynamic_cast<Smithy&>(building);
    for (int32_t slot = 0; slot < smithy.MaxProcessesCount; slot++) InstantiateSmith(slot);
    for (const auto& [slot, process] : smithy.Processes())
        if (process->IsRunning()) TrackProcess(slot, *process);
    m_smithyFires.TryInit();
    m_effectSmithyCandle.TryInit();
    m_subscriptions.Add(smithy.EventSmithBought,
                        [this](Smithy& changedSmithy) { InstantiateSmith(changedSmithy.MaxProcessesCount - 1); });
    m_subscriptions.Add(
        smithy.EventProductionProcessStarted,
        [this](::VillageBuilding&, int32_t slot, ProductionProcess& process) { TrackProcess(slot, process); });
}
void SmithyInteriorRenderer::DeInit() {
    for (const auto& smith : m_smiths) smith->DeInit();
    m_smiths.Clear();
    m_smithyFires.TryDeInit();
    m_effectSmithyCandle.TryDeInit();
    VillageBuildingInteriorRenderer::DeInit();
}

void SmithyInteriorRenderer::InstantiateSmith(int32_t slot) {
    const auto smith = LoadPerson("smith", *m_SmithsSpawnPoints[slot]).Get<SmithRenderer>();
    smith->Index = slot;
    smith->Init();
    smith->PlayIdleAnimation();
    m_smiths.Add(smith);
}
void SmithyInteriorRenderer::TrackProcess(int32_t slot, VillageProcess& process) {
    m_smiths[slot]->PlayWorkingAnimation(/*randomTime*/ false);
    m_subscriptions.Add(process.EventRunningStateChanged, [this, slot](VillageProcess&, bool isRunning) {
        if (!isRunning) m_smiths[slot]->PlayStopWorkingAnimation();
    });
}

void SmithyInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    const auto& smithy = dynamic_cast<const Smithy&>(VillageBuilding());
    for (const auto& smith : m_smiths) {
        const auto process = smithy.TryGetProcessByIndex(smith->Index);
        if (process && process->IsRunning())
            smith->PlayWorkingAnimation(/*randomTime*/ true);
        else
            smith->PlayIdleAnimation();
    }
    m_smithyFires.PlayAllEffects();
    m_effectSmithyCandle.PlayAllEffects();
    m_embientSound.TryPlay();
}
void SmithyInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Hide(exterior);
    m_smithyFires.StopEffects();
    m_effectSmithyCandle.StopEffects();
    m_embientSound.Stop();
}

// ---- The great hall

void GreatHallInteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                     ::VillageBuilding& building) {
    VillageBuildingInteriorRenderer::Init(village, buildings, building);
    m_subscriptions.Add(building.VillageController().Arsenal().EventCharactersChanged,
                        [this](const Heroes&) { SpawnBrynhildrOrHevding(); });
    for (GraphicEffect* effect :
         {&m_effectGreathallHaze, &m_greathallFires, &m_effectGreathallCandle, &m_effectCharacterAppear})
        effect->TryInit();
    for (const auto& slot : {m_skaldSlot, m_hevdingSlot, m_brynhildrSlot}) slot->Init();
    InstantiateGreatHallCharacter(VillageCharacterType::Skald, *m_skaldSlot);
    SpawnBrynhildrOrHevding();
}
void GreatHallInteriorRenderer::DeInit() {
    for (const auto& slot : {m_hevdingSlot, m_brynhildrSlot, m_skaldSlot}) {
        if (!slot->IsEmpty()) DestroyGreatHallCharacter(*slot);
        slot->DeInit();
    }
    for (GraphicEffect* effect :
         {&m_effectCharacterAppear, &m_effectGreathallCandle, &m_greathallFires, &m_effectGreathallHaze})
        effect->TryDeInit();
    VillageBuildingInteriorRenderer::DeInit();
}

static bool HasBubble(VillageCharacterType type) {
    return type == VillageCharacterType::Premium || type == VillageCharacterType::Regular;
}
void GreatHallInteriorRenderer::InstantiateGreatHallCharacter(VillageCharacterType type, VillageCharacterSlot& slot,
                                                              base::Ref<CharacterDesc> hero) {
    slot.SetCharacter(type, std::move(hero));
    slot.CreateCharacterRenderer();
    if (HasBubble(type)) EventCharacterWithBubbleAppeared.SafeInvoke(slot);
}
void GreatHallInteriorRenderer::DestroyGreatHallCharacter(VillageCharacterSlot& slot) {
    if (HasBubble(slot.CharacterType)) EventCharacterWithBubbleDisappeared.SafeInvoke(slot);
    slot.DestroyCharacterRenderer();
}

void GreatHallInteriorRenderer::SpawnBrynhildrOrHevding() {
    const bool isBrynhildrHere = VillageBuilding().VillageController().Arsenal().HasCharacterOfType(
        ToCharacterType(CharacterViewType::Brynhildr));
    VillageCharacterSlot& slot = isBrynhildrHere ? *m_brynhildrSlot : *m_hevdingSlot;
    VillageCharacterSlot& otherSlot = isBrynhildrHere ? *m_hevdingSlot : *m_brynhildrSlot;
    if (!otherSlot.IsEmpty()) DestroyGreatHallCharacter(otherSlot);
    if (slot.IsEmpty())
        InstantiateGreatHallCharacter(isBrynhildrHere ? VillageCharacterType::Brynhildr : VillageCharacterType::Hevding,
                                      slot);
}

void GreatHallInteriorRenderer::StartCharactersCollection(const Handler<VillageCharacterSlot&>& add,
                                                          const Handler<VillageCharacterSlot&>& remove) {
    EventCharacterWithBubbleAppeared += add;
    EventCharacterWithBubbleDisappeared += remove;
}
void GreatHallInteriorRenderer::StopCharactersCollection(const Handler<VillageCharacterSlot&>& add,
                                                         const Handler<VillageCharacterSlot&>& remove) {
    EventCharacterWithBubbleAppeared -= add;
    EventCharacterWithBubbleDisappeared -= remove;
}

void GreatHallInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    m_skaldSlot->Animation().Play("sk_play");
    if (m_brynhildrSlot->IsEmpty())
        m_hevdingSlot->Animation().Play("hevding_feast_1");
    else
        m_brynhildrSlot->Animation().Play("br_greathall_hevding");
    if (m_camera) m_defaultFieldOfView = std::exchange(m_camera->FieldOfView, m_mainCameraFOV);
    for (GraphicEffect* effect : {&m_effectGreathallHaze, &m_greathallFires, &m_effectGreathallCandle})
        effect->PlayAllEffects();
    m_greathallThemeSound.PlayWithFade(/*item*/ nullptr, /*transform*/ nullptr, /*followTransform*/ false,
                                       VillageRenderer().VillageSettings().MainThemeFadeLenght(), 0, 1);
    m_greathallEmbient.TryPlay();
}
void GreatHallInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Hide(exterior);
    m_greathallEmbient.Stop();
    m_greathallThemeSound.Stop();
    for (GraphicEffect* effect : {&m_effectGreathallHaze, &m_greathallFires, &m_effectGreathallCandle})
        effect->StopEffects();
    if (m_camera) m_camera->FieldOfView = m_defaultFieldOfView;
}

// ---- The shrine

void ShrineInteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                  ::VillageBuilding& building) {
    VillageBuildingInteriorRenderer::Init(village, buildings, building);
    InstantiateShaman();
    for (const auto& table : m_disabledRunetables) table->SetActive(true);
    for (const auto& table : m_enabledRunetables) table->SetActive(false);
    m_effectShrineSmoke.TryInit();
    ForEachGlyphEffect([](GraphicEffect& effect) { effect.TryInit(); });
}
void ShrineInteriorRenderer::DeInit() {
    if (const auto shaman = std::exchange(m_shaman, nullptr)) engine::Destroy(shaman->GetObject());
    m_effectShrineSmoke.TryDeInit();
    ForEachGlyphEffect([](GraphicEffect& effect) { effect.TryDeInit(); });
    VillageBuildingInteriorRenderer::DeInit();
}
template <class F> void ShrineInteriorRenderer::ForEachGlyphEffect(F action) {
    for (auto* effects : {&m_effectsGlyphProductionStart, &m_effectsGlyphProduction})
        for (GraphicEffect& effect : *effects) action(effect);
}
void ShrineInteriorRenderer::InstantiateShaman() {
    m_shaman = LoadPerson("shaman", *m_shamanSpawnPoint).GetInChildren<engine::Animation>(engine::Inactive::Included);
    m_shaman->Play("sh_idle");
}

void ShrineInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    m_crafting.Add(dynamic_cast<Shrine&>(VillageBuilding()).EventCraftingStarted,
                   Method<&ShrineInteriorRenderer::OnCraftingStarted>(this));
    m_shaman->Play("sh_idle");
    m_embientIdleSound.TryPlay();
    m_effectShrineSmoke.PlayAllEffects();
}
void ShrineInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    for (SoundItem* sound :
         {&m_embientIdleSound, &m_embientWorkSound, &m_startWorkSound, &m_finishWorkSound, &m_diffusionDustSound})
        sound->Stop();
    m_effectShrineSmoke.StopEffects();
    m_work.Stop();
    m_crafting.Clear();
    VillageBuildingInteriorRenderer::Hide(exterior);
}

void ShrineInteriorRenderer::OnCraftingStarted() {
    m_shaman->CrossFade("sh_work_start", 0.1f);
    m_shaman->PlayQueued("sh_work");
    m_embientIdleSound.Stop();
    m_startWorkSound.TryPlay();
    m_diffusionDustSound.TryPlay();
    m_embientWorkSound.PlayWithFade(/*item*/ nullptr, /*transform*/ nullptr, /*followTransform*/ false,
                                    m_embientWorkSoundFadeTime, 0, 1);
    m_effectsGlyphProductionStart[0].TryPlayEffect();
    std::exchange(m_work, StartRoutine(engine::VisualRoutine(EndWork()))).Stop();
}

/// The glyph is available immediately, but the shaman keeps working for a while.
engine::Routine<> ShrineInteriorRenderer::EndWork() {
    co_await engine::Seconds(5);
    m_shaman->CrossFade("sh_idle", m_workEndCrossfadeTime);
    m_embientWorkSound.StopWithFade(m_embientWorkSoundFadeTime, 1, 0);
    m_embientIdleSound.PlayWithFade(/*item*/ nullptr, /*transform*/ nullptr, /*followTransform*/ false,
                                    m_embientIdleSoundFadeTime, 0, 1);
    m_finishWorkSound.TryPlay();
    for (GraphicEffect& effect : m_effectsGlyphProduction) effect.TryPlayEffect();
}

// ---- The shipyard

void ShipyardInteriorRenderer::Init(::VillageRenderer& village, ::VillageBuildingsRenderer& buildings,
                                    ::VillageBuilding& building) {
    VillageBuildingInteriorRenderer::Init(village, buildings, building);
    Drakkar& drakkar = building.VillageController().Drakkar();
    m_subscriptions.Add(drakkar.EventUpgradeStarted, [this](::VillageBuilding&) { m_upgradingSound.TryPlay(); });
    m_subscriptions.Add(drakkar.EventUpgradeFinished, [this](::VillageBuilding&, bool) { m_upgradingSound.Stop(); });
    m_shipman->Init();
}
void ShipyardInteriorRenderer::DeInit() {
    m_shipman->DeInit();
    VillageBuildingInteriorRenderer::DeInit();
}
void ShipyardInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    if (!VillageBuilding().VillageController().Drakkar().IsUpgrading())
        return m_shipman->PlayIdleAnimation(/*randomTime*/ true);
    m_shipman->PlayWorkingAnimation(/*randomTime*/ true);
    m_upgradingSound.TryPlay();
}
void ShipyardInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    m_upgradingSound.Stop();
    VillageBuildingInteriorRenderer::Hide(exterior);
}

// ---- The clan hall

ZR_Client::Controllers::ClanController& ClanHallInteriorRenderer::ClanController() { return PlayerClans(); }
void ClanHallInteriorRenderer::OnClanRefresh() { _charactersDummy->SetActive(ClanController().InClan()); }

void ClanHallInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    m_clan.Add(ClanController().EventOnClanRefresh, Method<&ClanHallInteriorRenderer::OnClanRefresh>(this));
    OnClanRefresh();
}
void ClanHallInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    m_clan.Clear();
    VillageBuildingInteriorRenderer::Hide(exterior);
}

// ---- The knorr and the ting

void KnorrInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    m_seaSound.TryPlay();
}
void KnorrInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    m_seaSound.Stop();
    VillageBuildingInteriorRenderer::Hide(exterior);
}

void TingInteriorRenderer::Show(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Show(exterior);
    m_tingThemeSound.PlayWithFade(/*item*/ nullptr, /*transform*/ nullptr, /*followTransform*/ false,
                                  VillageRenderer().VillageSettings().MainThemeFadeLenght(), 0, 1);
}
void TingInteriorRenderer::Hide(VillageBuildingRenderer& exterior) {
    VillageBuildingInteriorRenderer::Hide(exterior);
    m_tingThemeSound.Stop();
}
