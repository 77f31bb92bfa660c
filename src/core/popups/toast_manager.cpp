/*
 * Shows one message at a time on a single reused object: SetText activates it and starts a
 * sequence that grows, holds and fades the text, then deactivates the object.
 */
#include "core/popups/toast_manager.h"

#include "core/scenes/scene_manager.h"
#include "engine/widgets/canvas.h"

const AtStart toastManager{[] { Types::Add<ToastElement>(); }};

void ToastElement::Describe(TypeBuilder<ToastElement>& type)
{
    FIELDS(type, text, canvasGroup);
}

void ToastElement::SetText(std::string message, float speed)
{
    text->text = std::move(message);
    object->SetLocalScale(0);
    canvasGroup->alpha = 1;
    // Otherwise the older sequence would fade the new message and hide it too early.
    seq.Kill();
    // Speed divides each span: at 1 the whole takes 0.2 + 1.5 + 1 = 2.7 seconds, at 2 half of
    // that.
    seq = Sequence(this)
              .Append(Tween::Scale(object, 1, 0.2f / speed).Ease(Ease::Linear))
              .Wait(1.5f / speed)
              .Append(Tween::Fade(canvasGroup, 0, 1 / speed).Ease(Ease::Linear))
              .RealTime()
              .OnComplete([this] { object->SetActive(false); });
}

void ToastManager::OnCreated()
{
    object->Add<Canvas>().order = 2000;
    element = Instantiate("Toast", object, {.active = false})->Get<ToastElement>();
    SceneManager::Leaving.Add(this, Hide);
}

void ToastManager::Hide()
{
    instance().element->object->SetActive(false);
}

void ToastManager::SetText(std::string text, float speed)
{
    ToastElement& toast = *instance().element;
    toast.object->SetActive(true);
    toast.SetText(std::move(text), speed);
}
