#pragma once

#include <functional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/object.h"
#include "rules/state/resource_type.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

MORVIK_ENUM(ActivityLayoutMode, Plain = 1, TitleBoxWithTopMargin, BattleStickers, TitleBox, Event = 6,
            TitlePlainWithTopMargin, SummonTitleBox, FloatingTitleWithTopMargin, TitleBoxWithTopMarginGray)

// What full screens share: a ground, the title bar with its close button, and resource bars over it. It builds itself
// from "ActivityLayoutTemplate" and lays two children of its own under the bar: "MaskedContents", which is clipped and
// lies behind the bar, and "Contents", which lies over all.
//
//     Layout
//         : ActivityLayout key=inventory.title layoutMode=TitleBoxWithTopMargin leftResourceBars=[Food, Iron]
//         MaskedContents
//
// Further fields: middleResourceBars, rightResourceBars, shopButtonShown, hideCloseButton, bottomAdjusted,
// backgroundColor.
class ActivityLayout : public ZorBehaviour {
public:
    // Makes a bar of the HUD under the group; the HUD fills it in.
    static inline engine::Object& (*MakeResourceBar)(engine::Object& group, ResourceType type) = nullptr;

    void SetTitleKey(std::string key);  // an empty one hides the title
    void SetCloseButtonAction(std::function<void()> action);
    void SetShopButtonAction(std::function<void()> action);
    void SetFirstLeftResourceBar(ResourceType type);  // nothing happens in a group without bars
    void SetFirstRightResourceBar(ResourceType type);

    engine::Transform& CloseButtonRect();
    void DisableCloseButtonTemporary(float seconds);
    void ToggleCloseButton(bool isActive);

    void SetLayout();
    void RefreshContents();

protected:
    void OnEnabled() override;
    void SetScreenSizeDependantElements() override;

private:
    void SetupReferences();
    engine::Object& Part(std::string_view path);
    engine::Object& SetUpChild(const char* name);
    void AddResourceBars();
    void Arrive();

    ActivityLayoutMode _layoutMode = ActivityLayoutMode::Plain;
    std::string _titleKey;
    bool _shopButtonShown = false;
    bool _bottomAdjusted = false;
    bool _hideCloseButton = false;
    BackgroundType _backgroundColor = BackgroundType::Light;
    std::vector<ResourceType> _leftResourceBars;
    std::vector<ResourceType> _middleResourceBars;
    std::vector<ResourceType> _rightResourceBars;

    std::function<void()> _closeButtonAction;
    std::function<void()> _shopButtonAction;
    engine::Handle<engine::Object> _parts;
    engine::Handle<engine::Object> _maskedContents;
    engine::Handle<engine::Object> _contents;

    COMPONENT(ActivityLayout, ZorBehaviour)
};

}  // namespace morvik
