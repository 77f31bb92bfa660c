/*
 * Shows a short text that pops, rises, fades and then hides itself. Show frees it from its parent,
 * SetText starts the motion, and SetCri and SetColor change the look afterwards.
 */
#include "battle/effects/ef_damaged.h"

#include "engine/text/label.h"
#include "rules/text/lan.h"

#include <random>

const AtStart efDamaged{[] { Types::Add<Ef_Damaged>(); }};

namespace {

constexpr Color kPlain{1, 1, 1, 1};
constexpr Color kStrong{1, 0.8431f, 0, 1};
constexpr int kOrders = 32768;

// Numbers can be switched off, so they must not draw from the chance that decides battles.
float Scatter()
{
    static std::minstd_rand random;
    return std::uniform_real_distribution(-0.1f, 0.1f)(random);
}

} // namespace

void Ef_Damaged::Describe(TypeBuilder<Ef_Damaged>& type)
{
    type.Base<EffectBase>();
    FIELDS(type, text);
}

void Ef_Damaged::Show(Ef_Type newType, Object* parent)
{
    EffectBase::Show(newType, parent);
    // Once detached, it no longer takes over the fighter's flip, turn or size, so the text stays
    // readable.
    Detach();
    object->SetMirrored(false);
    object->SetLocalRotation(0);
    object->SetLocalScale(1);
}

void Ef_Damaged::SetText(const std::string& content, bool execution)
{
    text->text = execution ? Lan::Get("Str_Execution") : content;
    text->color = execution ? kStrong : kPlain;
    // Later texts lie over earlier ones. After 32767 the order starts again at 0.
    text->order = std::exchange(sortingOrder, (sortingOrder + 1) % kOrders);
    object->SetPosition(object->Position() + Vec2{Scatter(), Scatter()});

    Object* label = text->object;
    label->SetLocalScale(1);
    // The last run left the label moved up by 1, so a reused one has to start from the origin
    // again.
    label->SetLocalPosition({});
    motion.Kill();
    // The punch takes 0.5 s, then the rise and the longer fade start together: 0.5 + 1 = 1.5 s
    // until Hide.
    motion = Sequence(this)
                 .Append(Tween::PunchScale(label, {0.2f, 0.2f}, 0.5f))
                 .Append(Tween::MoveLocalY(label, 1, 0.5f))
                 .Join(Tween::Fade(text, 0, 1))
                 .On(Clock::Physics)
                 .OnComplete([this] { Hide(); });
}

void Ef_Damaged::SetCri(bool isCri)
{
    // Replaces the colour that SetText chose, so the order of the two calls matters.
    text->color = isCri ? kStrong : kPlain;
    text->bold = isCri;
    text->size = isCri ? 8 : 6;
}

void Ef_Damaged::SetColor(Color color)
{
    text->color = color;
}
