#pragma once

#include <cstdint>

// The names of all that the ActivityManager's methods take. Whoever calls one includes what it passes.

namespace morvik {

namespace engine {
class Sprite;
}

enum class PlaylistType : int32_t;
enum class ResourceType : int32_t;
enum class SimpleTutorialType : int32_t;
enum class TabType : int32_t;

// Services and layers.
class AnimationViewController;
class AssetBundlesManager;
class ConfigurationManager;
class GameProgressManager;
class InformationBox;
class OverlayController;
class PopupManager;
class ServerConnector;

// Screens, dialogs and widgets.
class AbstractDialog;
class Activity;
class DialogActivity;
class StyledText;
class SummonClaimActivity;
struct HeroCardOptions;
struct InfoBoxText;
struct WeaponCardOptions;

// The game's things.
class EntityIdWithAmount;
class HeroDefinition;
class ItemConfiguration;
class LevelUpEvent;
class LogicConfiguration;
class PveBattleResult;
class ResourceValues;
class ShowLightweightNotification;
class WeaponDefinition;

}  // namespace morvik
