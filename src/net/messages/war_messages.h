/*
 * Describes what happens in a war as a set of messages with one common base. A receiver can call
 * ApplyTo on any of them without knowing its class, and the message itself changes the client's
 * AllianceWarClientState. Those that do not override it leave the copy alone, so their effect is
 * up to the receiver. The state is passed in by reference and is not kept by a message.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "net/messages/message.h"
#include "rules/social/alliance/war_state.h"

// What the server tells the players of a war. Their own deeds travel as operations.

namespace morvik {

// ApplyTo is const because a message only reads its own members and changes nothing but the state
// passed in. The empty default serves messages that have no single change to make, such as
// AllianceWarPushNotification, whose new state the receiver must put in place itself.
class AllianceWarServerToClientMessage : public ServerToClientMessage {
public:
    // Brings a client's copy up to date. What names a player whom it does not know is passed over.
    virtual void ApplyTo(AllianceWarClientState&) const {}

    POLYMORPHIC_MODEL(AllianceWarServerToClientMessage, ServerToClientMessage)
};

// Takes the place of the client's whole copy.
class AllianceWarPushNotification : public AllianceWarServerToClientMessage {
public:
    std::shared_ptr<AllianceWarClientState> WarState;  // none: there is no war
    std::optional<int64_t> NextWarStartTime;           // as at a login; none: what was said there still holds

    POLYMORPHIC_MODEL(AllianceWarPushNotification, AllianceWarServerToClientMessage)
};

// The war cannot be reached for now.
class AllianceWarDisconnectedNotification : public AllianceWarServerToClientMessage {
    POLYMORPHIC_MODEL(AllianceWarDisconnectedNotification, AllianceWarServerToClientMessage)
};

class StartAllianceWarNotification : public AllianceWarServerToClientMessage {
public:
    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(StartAllianceWarNotification, AllianceWarServerToClientMessage)
};

// Carries the results of both sides, so the same message can serve either alliance; ApplyTo
// chooses the one that concerns the client.
class FinishAllianceWarNotification : public AllianceWarServerToClientMessage {
public:
    int32_t Alliance1Id = 0;
    // Lose is merely the starting value for both results; the received message supplies the real
    // ones.
    WarResultType Alliance1Result = WarResultType::Lose;
    int32_t Alliance2Id = 0;
    WarResultType Alliance2Result = WarResultType::Lose;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(FinishAllianceWarNotification, AllianceWarServerToClientMessage)
};

class AllianceWarLivesAddedNotification : public AllianceWarServerToClientMessage {
public:
    // An amount to add to the energy, not the new total.
    int32_t LivesAdded = 0;  // for everybody

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(AllianceWarLivesAddedNotification, AllianceWarServerToClientMessage)
};

// Has no data and inherits the empty ApplyTo, so it does not mark the defender as reserved.
// ReserveAttackAllianceWarNotification does that.
class ReserveAttackAllianceWarResponse : public AllianceWarServerToClientMessage {
    POLYMORPHIC_MODEL(ReserveAttackAllianceWarResponse, AllianceWarServerToClientMessage)
};

// Reserves a defender for an attacker. The battle has not begun, so IsUnderAttack is not set until
// StartAllianceWarBattleNotification.
class ReserveAttackAllianceWarNotification : public AllianceWarServerToClientMessage {
public:
    std::string AttackerId;
    std::string DefenderId;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(ReserveAttackAllianceWarNotification, AllianceWarServerToClientMessage)
};

// Needs no attacker, since a defender holds at most one AttackerId and that is cleared whoever it
// names.
class RemoveReserveAttackAllianceWarNotification : public AllianceWarServerToClientMessage {
public:
    std::string DefenderId;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(RemoveReserveAttackAllianceWarNotification, AllianceWarServerToClientMessage)
};

class StartAllianceWarBattleNotification : public AllianceWarServerToClientMessage {
public:
    std::string AttackerId;
    std::string DefenderId;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(StartAllianceWarBattleNotification, AllianceWarServerToClientMessage)
};

// For the attacker alone, before the next; not for a battle that has timed out.
class FinishAllianceWarBattleResponse : public AllianceWarServerToClientMessage {
public:
    std::string DefenderId;
    AllianceWarTeamData DefenderTeamData;
    // For the receiver to use directly; ApplyTo does not put it into the copy.
    int32_t PointsWon = 0;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(FinishAllianceWarBattleResponse, AllianceWarServerToClientMessage)
};

// Holds what the response has and also who attacked and the energy left, which a client needs to
// record a battle that it did not fight itself.
class FinishAllianceWarBattleNotification : public AllianceWarServerToClientMessage {
public:
    std::string AttackerId;
    std::string DefenderId;
    AllianceWarTeamData DefenderTeamData;
    int32_t AttackerPointsWon = 0;
    // The remaining amount, which replaces the known one.
    int32_t AttackerWarEnergyLeft = 0;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(FinishAllianceWarBattleNotification, AllianceWarServerToClientMessage)
};

class AllianceWarPlayerOnlineNotification : public AllianceWarServerToClientMessage {
public:
    std::string PlayerId;
    bool Online = false;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(AllianceWarPlayerOnlineNotification, AllianceWarServerToClientMessage)
};

class AllianceWarPlayerUpdatedNotification : public AllianceWarServerToClientMessage {
public:
    // Its Id selects the player to update.
    AllianceWarPlayer Player;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(AllianceWarPlayerUpdatedNotification, AllianceWarServerToClientMessage)
};

class AllianceWarPlayerAddedNotification : public AllianceWarServerToClientMessage {
public:
    // Says which side the new player joins; the state needs it along with the player.
    int32_t AllianceId = 0;
    AllianceWarPlayer Player;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(AllianceWarPlayerAddedNotification, AllianceWarServerToClientMessage)
};

class AllianceWarPlayerRemovedNotification : public AllianceWarServerToClientMessage {
public:
    std::string MemberId;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(AllianceWarPlayerRemovedNotification, AllianceWarServerToClientMessage)
};

// Has an effect only if the alliance is the enemy of the client's copy.
class AllianceWarAllianceUpdateNotification : public AllianceWarServerToClientMessage {
public:
    AllianceSummary Alliance;

    void ApplyTo(AllianceWarClientState& war) const override;

    POLYMORPHIC_MODEL(AllianceWarAllianceUpdateNotification, AllianceWarServerToClientMessage)
};

void AddWarMessages();

}  // namespace morvik
