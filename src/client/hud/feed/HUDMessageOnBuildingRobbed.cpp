/*
 * Reveals the loot of a robbery as a series of random pieces. SetInfo has DivideGoods turn the
 * totals into a list sorted by time, and Tick takes pieces from its front as they fall due. Reveal
 * adds a piece to the counter of its resource or creates that counter, and PlaceCounters then
 * gives all counters new targets on a curve. Each counter glides to its target in its own Tick.
 */
#include "client/hud/feed/HUDMessageOnBuildingRobbed.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"

using BX::Core::RandomUtils;
using ZR_Client::Utils::StringUtils;
using Piece = HUDMessageOnBuildingRobbed::RobbedGoodSubmessage;

DESCRIBE(HUDSubmessageRobbedGood, Base<UIBehaviourBase>, m_dummy, m_icon, m_text, m_countChangeEffectName,
         m_countChangeEffectTag, m_positionChangeSpeed, m_cardBonusColor)
DESCRIBE(HUDMessageOnBuildingRobbed, Base<HUDMessage>, m_submessagePrototype, m_submessagesPositionsCurve,
         m_successfulRobSound, m_maxGoodsFractionsCount)

// ---- The counter of a resource

/// Hides the counter until it first reaches its place.
void HUDSubmessageRobbedGood::OnInit() { m_dummy->SetActive(false); }

void HUDSubmessageRobbedGood::OnDeInit() {
    if (m_countChangeEffect) m_countChangeEffect->Unlink();
}

void HUDSubmessageRobbedGood::Tick() {
    constexpr float NearSquared = 0.1f;
    const Vector3f offset = m_targetPosition - GetObject().Position();
    // The share of the offset covered in this frame. At speed 6 and a frame of 0.05 s the step is
    // 0.3, so a counter 1.2 away moves by a quarter of the offset. A step that would overshoot
    // lands exactly on the target.
    const float step = m_positionChangeSpeed * engine::Time::FrameTime(), distance = offset.magnitude();
    if (distance > 0)
        GetObject().SetPosition(step < distance ? GetObject().Position() + offset * (step / distance)
                                                : m_targetPosition);
    // The limit is squared, so "near" means within about 0.32 units. Once shown, the counter stays
    // visible when PlaceCounters moves it again. The effect is played here because
    // PlayCountChangeEffect does nothing while m_dummy is inactive.
    if (m_dummy->IsActive() || (m_targetPosition - GetObject().Position()).sqrMagnitude() > NearSquared) return;
    m_dummy->SetActive(true);
    PlayCountChangeEffect();
}

void HUDSubmessageRobbedGood::SetRobbedGood(::RobbedGoodType type, int32_t count, int32_t cardBonus) {
    m_robbedGoodType = type;
    SetSprite(m_icon, AssetPathProvider::RobbedGoodIcon(type));
    Count = count;
    CardBonus = cardBonus;
    UpdateDisplay();
}

// Takes new totals, not increments; Reveal does the adding.
void HUDSubmessageRobbedGood::UpdateCount(int32_t count, int32_t cardBonus) {
    Count = count;
    CardBonus = cardBonus;
    UpdateDisplay();
    PlayCountChangeEffect();
}

void HUDSubmessageRobbedGood::UpdateDisplay() {
    std::string text = StringUtils::ToSignedString(Count);
    if (CardBonus >= 1)
        text += StringUtils::GetRichTextColored(StringUtils::ToSignedString(CardBonus), m_cardBonusColor);
    m_text->SetText(std::move(text));
}

void HUDSubmessageRobbedGood::PlayCountChangeEffect() {
    if (!m_dummy->IsActive() || m_countChangeEffectName.empty() || !EffectManager::Inited()) return;
    EffectManager& effects = EffectManager::Instance();
    const engine::SceneObject& tag = m_countChangeEffectTag ? *m_countChangeEffectTag : GetObject();
    // Position and rotation are read once and passed as global values without a parent. The
    // previous reference goes in as the last argument and is replaced by the result.
    m_countChangeEffect = effects.PlayEffect(
        effects.GetEffectId(m_countChangeEffectName),
        {.Parent = nullptr, .Pos = tag.Position(), .Rot = tag.Rotation(), .PosGlobal = true, .RotGlobal = true}, 0,
        m_countChangeEffect);
}

// ---- The message

void HUDMessageOnBuildingRobbed::SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) {
    HUDMessage::SetInfo(settings, std::move(args));
    const auto* robbed = ArgsAs<HUDMessageOnBuildingRobbedArgs>();
    if (!robbed) return;
    // A copy, because the arguments are const and the changes below concern only this display.
    auto goods = robbed->RobbedGoods;
    const auto tutorial = BX::Core::SingletonManual<ZR_Client::ITutorialFlow>::Instance();
    if (tutorial && !tutorial->IsRunesAvailable()) goods.Remove(RobbedGoodType::Runes);
    if (robbed->ReceivedValor != 0) goods.Add(RobbedGoodType::Valor, {robbed->ReceivedValor, 0});
    // Pieces are due between the end of the fade-in and the middle of the message, which leaves
    // the second half for reading the totals. With times of 0.5, 3 and 0.5 s that is from 0.5 to 2
    // s.
    const float wholeTime = settings.FadeInTime() + settings.LifeTime() + settings.FadeOutTime();
    m_robbedGoodsSubmessages = DivideGoods(goods, m_maxGoodsFractionsCount, settings.FadeInTime(), wholeTime / 2);
    if (m_valorSceneObject) m_valorSceneObject->SetActive(false); // the valor is one of the goods here
}

BXList<Piece> HUDMessageOnBuildingRobbed::DivideGoods(const BXDictionary<::RobbedGoodType, RobbedGoodAmount>& goods,
                                                      int32_t pieceLimit, float firstTime, float lastTime) {
    const auto draw = [](int32_t from, int32_t to) { return RandomUtils::GetRandomNumber(from, to); };
    const auto drawTime = [&] { return RandomUtils::GetRandomNumber(firstTime, lastTime); };
    // The upper bound is exclusive. With 3 goods and a limit of 8 the draw gives 3 to 7, so 0 to 4
    // extra pieces. Valor counts as one of the goods here, although it is never split. The max
    // keeps the range from running backwards when there are more goods than the limit.
    int32_t extraPieces = draw(goods.Count(), std::max(pieceLimit, goods.Count())) - goods.Count();

    BXList<Piece> pieces;
    for (const auto& [type, amount] : goods)
        if (type != RobbedGoodType::Valor) pieces.Add({type, amount.Amount, amount.CardBonus, drawTime()});
    for (; extraPieces > 0; extraPieces--) {
        // Rebuilt on each pass, as every split changes the counts. A piece of 1 can't be split,
        // because both parts need at least 1.
        BXList<int32_t> divisible;
        for (int32_t i = 0; i < pieces.Count(); i++)
            if (pieces[i].Count > 1) divisible.Add(i);
        if (divisible.empty()) break;
        Piece& whole = pieces[divisible[draw(0, divisible.Count())]];
        // With the upper bound exclusive, both parts keep something: a Count of 10 and a draw of 4
        // leave 6 and 4. A bonus of 2 or more is split likewise, while a bonus of 1 moves to the
        // new part whole. The totals of the resource don't change.
        const int32_t bonus = whole.CardBonus >= 2 ? draw(1, whole.CardBonus) : whole.CardBonus;
        const Piece part{whole.RobbedGoodType, draw(1, whole.Count), bonus, drawTime()};
        // Must come before the Add, since a growing list may move its elements and invalidate
        // `whole`.
        whole.Count -= part.Count;
        whole.CardBonus -= part.CardBonus;
        pieces.Add(part);
    }
    // Valor alone needn't wait for other pieces, so it then appears at firstTime.
    if (const auto* valor = goods.Find(RobbedGoodType::Valor))
        pieces.Add({RobbedGoodType::Valor, valor->Amount, valor->CardBonus, pieces.empty() ? firstTime : lastTime});
    std::ranges::sort(pieces, {}, &Piece::ShowTime);
    return pieces;
}

void HUDMessageOnBuildingRobbed::Tick() {
    HUDMessage::Tick();
    // Looks only at the front, which is why the list must be sorted. At most one piece is revealed
    // per Tick; others that are due follow in the next ones.
    if (m_robbedGoodsSubmessages.empty() || m_robbedGoodsSubmessages[0].ShowTime > LifeTimeElapsed()) return;
    const Piece piece = m_robbedGoodsSubmessages[0];
    m_robbedGoodsSubmessages.RemoveAt(0);
    Reveal(piece);
    PlaceCounters();
}

void HUDMessageOnBuildingRobbed::Reveal(const Piece& piece) {
    for (const auto& counter : m_submessages)
        if (counter->RobbedGoodType() == piece.RobbedGoodType)
            return counter->UpdateCount(counter->Count + piece.Count, counter->CardBonus + piece.CardBonus);

    engine::SceneObject& object = engine::Instantiate(*m_submessagePrototype, {.Parent = GetObject()});
    object.SetPosition(m_submessagesPositionsCurve->GetPosition(0.5f));
    object.SetRotation(Quaternion::identity);
    object.SetActive(true);
    Panel()->AddBehaviours(object);
    const auto counter = object.Get<HUDSubmessageRobbedGood>();
    counter->SetRobbedGood(piece.RobbedGoodType, piece.Count, piece.CardBonus);
    // Heard once per resource, since further pieces of it have returned above.
    if (piece.RobbedGoodType != RobbedGoodType::Valor) m_successfulRobSound.TryPlay(this);
    // New counters start at the middle of the curve, so they are inserted between the others: at
    // index 1 of 2 or 3, at 2 of 4. A second counter goes after the first.
    const size_t middle = m_submessages.size() > 1 ? m_submessages.size() / 2 : m_submessages.size();
    m_submessages.Insert(middle, counter);
}

void HUDMessageOnBuildingRobbed::PlaceCounters() {
    const float count = float(m_submessages.Count());
    // Each counter gets the centre of an equal share of the curve: 0.25 and 0.75 for two, 1/6, 1/2
    // and 5/6 for three.
    for (int32_t i = 0; i < m_submessages.Count(); i++)
        m_submessages[i]->MoveTo(m_submessagesPositionsCurve->GetPosition((float(i) + 0.5f) / count));
}

void HUDMessageOnBuildingRobbed::OnDeInit() {
    // Reveal instantiated these objects outside any pool, so they are destroyed here after leaving
    // the panel.
    for (const auto& counter : std::exchange(m_submessages, {})) {
        Panel()->TryRemoveBehavioursImmediate(counter->GetObject());
        engine::Destroy(counter->GetObject());
    }
    m_robbedGoodsSubmessages.Clear();
}
