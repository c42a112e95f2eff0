/*
 * Enters the toolkit's types with the engine, one call for each type, in a single function that
 * runs straight through without branches or state of its own. Components go to ComponentType and
 * shared data to DataFile, and the type itself is the only thing each call passes. A type can be
 * listed only if the includes bring in its declaration, so the include list and the calls have to
 * change together. The calls are grouped by purpose, and a group that has data files names them
 * ahead of its components.
 */
#include "ui/toolkit/toolkit_types.h"

#include "ui/toolkit/animation/movers.h"
#include "ui/toolkit/animation/pop_in_turn.h"
#include "ui/toolkit/animation/sprite_flip_animation.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/animation/wiggles.h"
#include "ui/toolkit/audio/audio_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/audio/zor_audio_assets.h"
#include "ui/toolkit/automation/action_ids.h"
#include "ui/toolkit/graphics/background_image.h"
#include "ui/toolkit/graphics/canvas_sprite.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/graphics/lightweight_image.h"
#include "ui/toolkit/graphics/shapes.h"
#include "ui/toolkit/layout/below_notch.h"
#include "ui/toolkit/layout/screen_fitting.h"
#include "ui/toolkit/layout/sizers.h"
#include "ui/toolkit/lists/scroll_helpers.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/glyphs/freetype_font.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/bars/animated_slider.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/bars/level_bars.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"
#include "ui/toolkit/widgets/bars/titan_slider.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/entry/drop_down_menu.h"
#include "ui/toolkit/widgets/entry/text_arrow_selector.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"
#include "ui/toolkit/widgets/icons/icon_label.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

// Takes no arguments and reports nothing back, so a caller can't tell from it which types were
// entered. A new component or data file of the toolkit needs its own line here, in the call that
// fits its kind: a class that sits on a scene object, such as AnimatedSlider, goes to
// ComponentType, while a set of values that many objects read, such as UiAnimations, goes to
// DataFile.
void RegisterToolkitTypes() {
    using engine::ComponentType;
    using engine::DataFile;

    // text
    DataFile::Register<FreetypeFont>();
    DataFile::Register<UiStyles>();
    ComponentType::Register<FreetypeText>();
    // The value field, the experience bar and the points bar keep handles to this type for their
    // texts, so it belongs to the base that other groups build on.
    ComponentType::Register<StyledText>();

    // layout
    ComponentType::Register<CanvasRefresher>();
    ComponentType::Register<HitArea>();
    ComponentType::Register<ImageSizeFitter>();
    ComponentType::Register<ParentSizer>();
    ComponentType::Register<VisualDeviceSimulator>();
    ComponentType::Register<BelowNotch>();
    ComponentType::Register<ZorAspectRatioFitter>();

    // buttons
    ComponentType::Register<ContinuousClickButton>();
    ComponentType::Register<GenericButton>();
    ComponentType::Register<IconButton>();
    ComponentType::Register<LongClickButton>();
    ComponentType::Register<MenuSwapButton>();
    ComponentType::Register<NormalizedCoordinatesButton>();
    ComponentType::Register<PreciseButton>();
    ComponentType::Register<SilentButton>();
    ComponentType::Register<SimpleButton>();
    ComponentType::Register<TabButton>();
    ComponentType::Register<Tabs>();
    ComponentType::Register<ToggleButton>();

    // animation
    DataFile::Register<UiAnimations>();
    // The components of this group follow the one data file they share a heading with.
    // UiAnimations is also read outside the group: the level bars take the duration and curve of
    // their counts and pulses from it.
    ComponentType::Register<OpacityWiggle>();
    ComponentType::Register<PopInTurn>();
    ComponentType::Register<PositionWiggle>();
    ComponentType::Register<Rotate>();
    ComponentType::Register<RotatingIndicator>();
    ComponentType::Register<RotationWiggle>();
    ComponentType::Register<RowIndicator>();
    ComponentType::Register<ScaleWiggle>();
    ComponentType::Register<SourceTargetPositionController>();
    ComponentType::Register<SpriteFlipAnimation>();
    ComponentType::Register<UIElementTweener>();

    // audio
    DataFile::Register<CommonBundledSounds>();
    DataFile::Register<ZorAudioGroup>();
    DataFile::Register<ZorAudioPlaylist>();
    ComponentType::Register<AudioManager>();
    ComponentType::Register<ZorAudio>();

    // graphics
    DataFile::Register<GradientDefinitions>();
    ComponentType::Register<BackgroundImage>();
    ComponentType::Register<BackgroundWithCorners>();
    ComponentType::Register<CanvasSprite>();
    ComponentType::Register<CanvasSpriteGroup>();
    ComponentType::Register<ColorOverride>();
    ComponentType::Register<ConnectTwoPoints>();
    ComponentType::Register<GradientBackground>();
    ComponentType::Register<GradientOverride>();
    ComponentType::Register<LightweightImage>();
    ComponentType::Register<RemappedGradient>();
    ComponentType::Register<TargetImage>();
    ComponentType::Register<TilingHelper>();
    ComponentType::Register<TriangleGraphic>();

    // bars
    ComponentType::Register<AnimatedPointsBar>();
    // Derives from engine::Slider and is still entered under its own type, because the call names
    // exactly one class and says nothing about its base or its relatives.
    ComponentType::Register<AnimatedSlider>();
    ComponentType::Register<TitanSlider>();
    ComponentType::Register<AnimatedValueField>();
    // Shares a header with AnimatedPointsBar. One include can serve several calls, so removing a
    // type here doesn't mean that its header can go too.
    ComponentType::Register<AnimatedXpBar>();
    ComponentType::Register<CountdownTimer>();
    ComponentType::Register<ProgressBar>();
    // Declared beside AnimatedValueField, yet a separate component with its own arrow field, hence
    // the separate call.
    ComponentType::Register<ValueChangeAnimation>();

    // lists, entry, info, automation
    ComponentType::Register<HorizontalScrollSnap>();
    // Four small groups share this block, and all of its entries are components; a data file for
    // one of them would need the other call.
    ComponentType::Register<ScrollButtons>();
    ComponentType::Register<ZoomGestureHandler>();
    ComponentType::Register<DropDownButton>();
    ComponentType::Register<DropDownMenu>();
    ComponentType::Register<TextArrowSelector>();
    ComponentType::Register<ZorInputField>();
    ComponentType::Register<BonusPropertiesInfo>();
    ComponentType::Register<EntityCost>();
    ComponentType::Register<SpriteAndTextComponent>();
    ComponentType::Register<DynamicActionId>();
    ComponentType::Register<UniqueActionId>();

    // icons
    DataFile::Register<CommonIcons>();
    DataFile::Register<IconCollectionConfiguration>();
    ComponentType::Register<CountIndicator>();
    ComponentType::Register<IconLabel>();
}

}  // namespace morvik
