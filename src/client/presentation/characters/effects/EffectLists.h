#pragma once

/// A renderer that is no more than its graphic effects and the list of them: its class, the class that it derives from,
/// its effects in brackets, then the slots.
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

#define SHOWS_EACH(...) __VA_ARGS__
/// DESCRIBE reads the names of fields from its text, so they must stand there without their brackets.
#define SHOWS_DESCRIBED(Class, ...) DESCRIBE(Class, __VA_ARGS__)
