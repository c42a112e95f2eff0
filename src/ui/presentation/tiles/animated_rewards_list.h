#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "rules/common/entity.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class ConfigurationManager;
class CustomButton;
class GridItem;

// A strip of reward tiles that come up one by one: "templates/ui/rewards_list", 984 x 240. It only shows them.
class AnimatedRewardsList : public ZorBehaviour {
public:
    bool Centered = true;  // while all fit; set it before InitRewards()

    void InitRewards(const std::vector<EntityIdWithAmount>& itemRewards);  // merged, the best first, all hidden
    // `onFinished` runs once, however the reveal ends.
    void AnimateRewards(std::function<void()> onFinished = {});
    // They fly to their places out of an open chest, say, and the best comes last.
    void FlyOutOf(engine::Transform& source, std::function<void()> onFinished = {});
    void FinalizeAnimations();  // skips to the end
    bool AnimatingRewards() const { return _animatingRewards; }

    float HeightOfRows() const;  // a grid with a fixed count of columns wraps its tiles; its owner makes the room

    void RevealAllItems(bool skippingAnimationToEndOfList);
    void RevealAllItemsInstantly(bool scrollToStart, bool setItemsGrayscale);  // without their pop
    void HideAllItems();
    void ToggleScrollRect(bool scrollable);
    void EnableAnimationSkip(bool skipEnabled);
    void ScrollToCurrentIndex(int32_t index, float duration);

    int32_t GetValueEffect(const EntityIdWithAmount& entity);  // 0 plain, 1 valuable, more: rarer
    static std::string GetSound(int32_t valueEffect);          // empty for none

protected:
    void OnEnabled() override;

private:
    struct EntityWithComponent {
        int32_t ValueEffect = 0;
        EntityIdWithAmount Entity;
        engine::Handle<GridItem> Component;
    };

    GridItem& TileAt(int32_t index);
    void FitPanel();
    bool ArrangeAllInView();
    float WidthOf(int32_t tiles) const;
    void ScrollToEdge(bool end);
    void StartReveal(Routine reveal);
    void EndRevealWith(std::function<void()> onFinished);
    Routine Reveal(std::function<void()> onFinished);
    Routine Fly(Vector3 source, std::function<void()> onFinished);

    engine::Handle<engine::Object> _itemsPanel;
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<CustomButton> _skipButton;
    float _scale = 1;
    float _fitUpToScale = 0;  // if set, the tiles stand in centred rows, as large as lets all be seen
    bool _allInView = false;
    engine::Handle<ConfigurationManager> _configurationManager;

    std::vector<EntityWithComponent> _currentItems;
    bool _animatingRewards = false;
    TaskTag _animationTag{"AnimatedRewards"}, _scrollTag{"ScrollToCurrentIndex"};

    COMPONENT(AnimatedRewardsList, ZorBehaviour)
};

}  // namespace morvik
