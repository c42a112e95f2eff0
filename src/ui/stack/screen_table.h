#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/fields.h"

namespace morvik {

enum class PendingOperationType : int32_t;
class ActivityManager;
class PendingOperation;

// Who is asked, in this order, to open the first screen after the start-up sequence.
enum class FirstScreen { Tutorial, OpenBattle, Base };

// What the features add to the ActivityManager, each from its own Register...Types(). Screens and dialogs are made
// known to template files by the same line.
class ScreenTable {
public:
    template <class T>
    static void AddScreen() {
        engine::ComponentType::Register<T>();
        Current().Screens.push_back(&T::Type());
    }
    // Its template is "Prefabs/Dialogs/<class name>", with an inactive root.
    template <class T>
    static void AddDialog() {
        engine::ComponentType::Register<T>();
        Current().Dialogs.push_back(&T::Type());
    }

    // Runs when the manager is created and has its screens: the place to subscribe, with ActivityManager::Keep().
    using SetUp = void (*)(ActivityManager&);
    static void AddSetUp(SetUp setUp) { Current().SetUps.push_back(setUp); }

    // What tells the player of a pending operation that was just applied.
    using Presenter = void (*)(ActivityManager&, const PendingOperation&);
    static void AddPendingOperation(PendingOperationType type, Presenter show) {
        Current().Presenters.push_back({type, show});
    }

    // Answers false to leave it to the next.
    using Starter = bool (*)(ActivityManager&);
    static void AddFirstScreen(FirstScreen turn, Starter start) { Current().Starters.push_back({turn, start}); }

    static ScreenTable& Current();

    std::vector<const engine::ComponentType*> Screens;
    std::vector<const engine::ComponentType*> Dialogs;
    std::vector<SetUp> SetUps;
    std::vector<std::pair<PendingOperationType, Presenter>> Presenters;
    std::vector<std::pair<FirstScreen, Starter>> Starters;
};

// The stack's own components and dialogs.
void RegisterStackTypes();

}  // namespace morvik
