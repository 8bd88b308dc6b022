#pragma once

/// Defines a CharacterEffectRenderer that only lists when and where it plays its graphic effects. The arguments are the
/// class, its base class, its effects in parentheses, and then the slots that GetSlots returns.
///
///     SHOWS(CharacterEffectRendererParry, CharacterEffectRendererAnimated, (m_blockEffect, m_glowEffect),
///           {m_blockEffect, OwnTags, TaskStart}, {m_glowEffect, LeftWeapon})
#define SHOWS(Class, Parent, Effects, ...)                                                                             \
    class Class final : public Parent {                                                                                \
        GraphicEffect SHOWS_EACH Effects;                                                                              \
        Slots GetSlots() override { return {__VA_ARGS__}; }                                                            \
                                                                                                                       \
    public:                                                                                                            \
        RECORD(Class)                                                                                                  \
    };                                                                                                                 \
    SHOWS_DESCRIBED(Class, Base<Parent>, SHOWS_EACH Effects)

/// Removes the parentheses around a list.
#define SHOWS_EACH(...) __VA_ARGS__
/// DESCRIBE reads the names of fields from the text of its arguments, so this removes the parentheses first.
#define SHOWS_DESCRIBED(Class, ...) DESCRIBE(Class, __VA_ARGS__)
