#pragma once

#include <cstdint>

// The names of all that the ActivityManager's openers take. Whoever calls one includes what it passes.

namespace morvik {

namespace engine {
class Sprite;
}

template <class TK, class TV>
class IndexedDictionary;
template <class T>
class OrderedSet;

enum class AllianceInfoType : int32_t;
enum class AllianceRank : int32_t;
enum class BuildingActionFinishedDialogType : int32_t;
enum class BuildingType : int32_t;
enum class CharacterStat : int32_t;
enum class ChatChannel : int32_t;
enum class CollectItemsDialogStyle : int32_t;
enum class ElementType : int32_t;
enum class EntityType : int32_t;
enum class LevelDifficultyMode : int32_t;
enum class MapSeasons : int32_t;
enum class MuteReason : int32_t;
enum class OperationResult : int32_t;
enum class PlaylistType : int32_t;
enum class PopupType : int32_t;
enum class PromoType : int32_t;
enum class QuestLineDifficulty : int32_t;
enum class RecipeDialogType : int32_t;
enum class ResourceType : int32_t;
enum class SeasonStoryTrigger : int32_t;
enum class SimpleTutorialType : int32_t;
enum class TabType : int32_t;
enum class TeamEditType : int32_t;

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
class BaseActivity;
class ChallengeSeasonPreviousPathClaimDialog;
class ChatActivity;
class CollectBundleItemsDialog;
class ContinueWithGemsDialog;
class DialogActivity;
class HexMapActivity;
class HexMapGridItem;
class HexMapViewController;
class JoinAllianceAdvertDialog;
class MissionsActivity;
class RosterActivity;
class SpriteAndTextComponent;
class StyledText;
class SummonClaimActivity;
struct InfoBoxText;
struct StoryStep;
struct ViewAdInfo;

// The game's things.
class AccountOverview;
class ActiveMissionState;
class AllianceData;
class AllianceMembershipSummary;
class AllianceWarBattleData;
class AllianceWarClientState;
class AllianceWarPlayer;
class AllianceWarResultPendingOperation;
class ApplyAllianceEventFinalResultsPendingOperation;
class ApplyPvpEventRewardsPendingOperation;
class ApplyRaidSeasonRewardsPendingOperation;
class BattleResult;
class BlessingInstance;
class BuildingState;
class CompositeCost;
class Cost;
class CostumeItemConfiguration;
class EntityIdWithAmount;
class EventResult;
class ForgeRecipe;
class HeroConfiguration;
class HeroDefinition;
class HexCellState;
class HexMapPlayerState;
class HexMapRewardsPendingOperation;
class HexMapState;
class ItemConfiguration;
class ItemCountChangedEvent;
class LevelConfiguration;
class LevelId;
class LevelPropertyConfiguration;
class LevelUpEvent;
class LotteryProductDefinition;
class LotteryTokenItemConfiguration;
class Mail;
class OfferState;
class PlayerInfo;
class PointsByPlayer;
class ProductDefinition;
class PurchasePayload;
class PveBattleResult;
class PvpBattleResult;
class PvpEventRaidResult;
class QuestBattleResult;
class QuestLineConfiguration;
class RaidResult;
class RefillItemConfiguration;
class ResourceValues;
class ShowLightweightNotification;
class TalentTreeNodeConfiguration;
class TeamData;
class TeamDefinition;
class TeamMemberDefinition;
class TitanBattleResult;
class TitanResultPendingOperation;
class TitanState;
class TrainingCampRecipe;
class WarPointsByPlayer;
class WeaponConfiguration;
class WeaponDefinition;
class WeaponLevelUpConfiguration;
class WeaponsmithRecipe;

}  // namespace morvik
