#include "client/progress/game_progress_manager_core.h"

namespace morvik {

// Which event of the manager each recorded change fires: one line for each type, in the order of GameProgressEventType.
// Experience, finished weapon training, completed tutorials, monthly offers, learnt talents and costumes fire none.
void GameProgressManagerCore::ProcessPendingEvents() {
    for (const auto& recorded : LiveProgress()->PollPendingEvents()) {
        const auto fire = [&]<class E>(const Event<const E&>& event) { event.Fire(static_cast<const E&>(*recorded)); };
        switch (recorded->Type()) {
            case GameProgressEventType::GoldChanged: fire(OnGoldChanged); break;
            case GameProgressEventType::FoodChanged: fire(OnFoodChanged); break;
            case GameProgressEventType::IronChanged: fire(OnIronChanged); break;
            case GameProgressEventType::RecruitsChanged: fire(OnRecruitsChanged); break;
            case GameProgressEventType::PveEnergyChanged: fire(OnPveEnergyChanged); break;
            case GameProgressEventType::PvpEnergyChanged: fire(OnPvpEnergyChanged); break;
            case GameProgressEventType::LevelUp: fire(OnLevelUp); break;
            case GameProgressEventType::AllianceEnergyChanged: fire(OnAllianceEnergyChanged); break;
            case GameProgressEventType::VideoAdsChanged: fire(OnVideoAdsChanged); break;
            default: break;
        }
    }
}

}  // namespace morvik
