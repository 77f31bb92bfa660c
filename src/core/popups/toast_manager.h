// Toasts: a short message over everything that fades by itself and takes no presses. A new one replaces the old.
#pragma once

#include "core/pool/singleton_generate.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "engine/widgets/group.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

class ToastElement : public Component
{
public:
    static void Describe(TypeBuilder<ToastElement>& type);

    void SetText(std::string message, float speed);

private:
    Ref<Label> text;
    Ref<Group> canvasGroup;
    Tween seq;
};

class ToastManager : public Singleton_Generate<ToastManager>
{
public:
    static void SetText(std::string text, float speed = 1); // rich text
    static void Hide();

    void OnCreated() override;

private:
    Ref<ToastElement> element;
};

// The text of that key, with what it has places for.
inline void Toast(std::string_view key)
{
    ToastManager::SetText(Lan::Get(key));
}
template <class... Arguments>
void Toast(std::string_view key, const Arguments&... arguments)
{
    ToastManager::SetText(Format(Lan::Get(key), arguments...));
}
