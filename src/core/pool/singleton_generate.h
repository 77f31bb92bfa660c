// Singleton_Generate: the one component of a class in the process. It comes into being when first asked for, on an
// object of its own that scene changes spare.
//
//     class Sound_Manager : public Singleton_Generate<Sound_Manager> { … };
#pragma once

#include "engine/objects/component.h"
#include "engine/text/type_name.h"

template <class T>
class Singleton_Generate : public Component
{
public:
    static T& instance()
    {
        static Ref<T> current;
        if (!current) {
            Object& home = NewObject(TypeName(typeid(T)));
            KeepAcrossScenes(home);
            current = home.Add<T>();
        }
        return *current;
    }
};
