/*
 * Declares the tournament's dialogs and the history row that one of them repeats. Each dialog is
 * made empty, filled through Prepare or Configure, and then shown.
 */
#pragma once

#include "screens/pvp/parts/pvp_view.h"
#include "screens/pvp/raids/pvp_dialog.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

class PvpEventRaidResult;

// One battle of the tournament: "templates/pvp/history_row".
class PvpEventHistoryEntry : public PvpView {
public:
    void SetConfiguration(const PvpEventRaidResult& result);

    COMPONENT(PvpEventHistoryEntry, PvpView)
};

// The player's attacks, and the latest attacks on his team.
class PvpEventHistoryDialog : public PvpDialog {
public:
    static constexpr int32_t DefenseLimit = 30;  // the server keeps no more

    // The info button needs these values together after Prepare has returned, so its handler keeps
    // a copy.
    struct Defense {
        std::string Grade;
        int32_t Score = 0;
        // Wins per thousand: 625 stands for 62.5 percent.
        int32_t WinPermil = 0;
    };

    std::string TrackingId() const override { return "RaidTournamentHistoryDialog"; }
    void Prepare(const std::vector<PvpEventRaidResult>& raidResults, const Defense& defense);

private:
    int32_t ShowRaidResults(const std::string& page, const std::vector<PvpEventRaidResult>& raidResults,
                            bool showDefenses);
    // With hasDefended false, the win rate and the score are left out of the text.
    void ExplainDefense(const Defense& defense, bool hasDefended);

    TemplateRef _rowTemplate;
    COMPONENT(PvpEventHistoryDialog, PvpDialog)
};

class PvpEventLootTableDialog : public PvpDialog {
public:
    std::string TrackingId() const override { return "RaidTournamentLootTableDialog"; }
    void Configure(int32_t currentLootTierThreshold, bool isRegistered);

protected:
    // There are no tabs to switch here, so the shuffle starts as soon as the dialog is enabled.
    void OnEnabled() override { StartShuffle(); }

private:
    TemplateRef _rowTemplate;
    COMPONENT(PvpEventLootTableDialog, PvpDialog)
};

class PvpEventRulesDialog : public PvpDialog {
public:
    std::string TrackingId() const override { return "RaidTournamentRulesDialog"; }
    void Prepare();

    COMPONENT(PvpEventRulesDialog, PvpDialog)
};

}  // namespace morvik
