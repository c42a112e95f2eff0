/*
 * Turns battle records into short texts and files each battle callback in the log. A callback
 * first goes through Note, which runs the hook, adds the name to Calls and any records to Records;
 * what else tests look at then goes into a list of its own. Describe follows the Target pointer of
 * a record, so the characters must still exist when the text is made.
 */
#include "tests/rules/battle/battle_log.h"

#include "rules/battle/characters/character_instance.h"

namespace morvik {

namespace {

// Each part brings its own leading space, so the result can follow a name directly and is empty
// when there is nothing to tell. Health 50 and mana 2 give " 50 mana 2".
std::string AmountsOf(const AttackInfo& record) {
    std::string text;
    if (record.HealthPoints != 0) text += " " + TextForm(record.HealthPoints);
    if (record.ArmorPoints != 0) text += " armor " + TextForm(record.ArmorPoints);
    if (record.ManaPoints != 0) text += " mana " + TextForm(record.ManaPoints);
    if (record.AttackNotification != AttackNotificationType::None) text += " " + NameOf(record.AttackNotification);
    return text;
}

template <class T>
void AppendAll(std::vector<T>& list, const std::vector<T>& more) {
    list.insert(list.end(), more.begin(), more.end());
}

}  // namespace

std::string NameOf(const CharacterInstance& character) {
    return (character.IsEnemy() ? "enemy" : "hero") + TextForm(character.Index);
}

std::string Describe(const AttackInfo& record) { return NameOf(*record.Target) + AmountsOf(record); }

std::string Describe(const SpecialActionInfo& record) {
    std::string text = NameOf(*record.Target);
    if (record.SpecialEffect != SpecialEffectType::None) text += " " + NameOf(record.SpecialEffect);
    if (record.IsStatusEffectAction()) text += " +" + record.StatusEffectConfigId;
    return text + AmountsOf(record);
}

std::vector<std::string> Describe(const SpecialActions& records) {
    std::vector<std::string> lines;
    for (const SpecialAction& record : records) lines.push_back(Describe(*record));
    return lines;
}

void BattleLog::Clear() {
    // The assignment below empties the hooks too, so they are carried past it.
    auto afterRefill = std::move(AfterRefill);
    auto beforeCall = std::move(BeforeCall);
    *this = {};
    BeforeCall = std::move(beforeCall);
    AfterRefill = std::move(afterRefill);
}

void BattleLog::Note(const char* call, const SpecialActions& records) {
    // The hook runs as a copy, so it may replace or drop BeforeCall while it runs. It sees the log
    // as it was before this call.
    if (const auto beforeCall = BeforeCall) beforeCall();
    Calls.push_back(call);
    Records.Append(records);
}

void BattleLog::MatchElements(const std::vector<Combo>& combos, int32_t, int32_t matches, int32_t blasts, int32_t) {
    Note(__func__);
    Rounds.push_back({combos, matches, blasts});
}

void BattleLog::FireWeapons(const std::vector<WeaponAttackInfo>& attacks) {
    Note(__func__);
    AppendAll(Shots, attacks);
}

void BattleLog::CreateNewElementsAndAdvance(const std::vector<Position>& from, const std::vector<Position>& to,
                                            const std::vector<ElementData>&, const std::vector<Position>&,
                                            const std::vector<ElementData>&, const std::vector<Position>&) {
    Note(__func__);
    // at() throws if the second list is shorter, so a march without an end fails the test at once.
    for (size_t i = 0; i < from.size(); i++) Marches.push_back(from[i].ToString() + ">" + to.at(i).ToString());
    // Runs last, so the hook already finds the new marches.
    if (AfterRefill) AfterRefill();
}

void BattleLog::PerformEnemiesTurn(const EnemyList&, const std::vector<EnemyAttackInfo>& attacks, const HeroList&) {
    Note(__func__);
    AppendAll(EnemyAttacks, attacks);
}

void BattleLog::UpdateStatusEffects(const SpecialActions& records, const std::vector<StatusEffectInfo>& removed, bool,
                                    const SpecialActions& sideEffects) {
    Note(__func__, records);
    // These arrive as a list of their own and follow the main records, so Steps tells them too.
    Records.Append(sideEffects);
    AppendAll(RemovedStatusEffects, removed);
}

void BattleLog::ExecuteMinionAction(const CharacterInstance&, int32_t, const SpecialAction& record) {
    Note(__func__);
    Records.Append(record);
}

void BattleLog::UpdateBombElementsTurns(const std::vector<Position>&, const std::vector<int32_t>& turns) {
    Note(__func__);
    AppendAll(BombTurns, turns);
}

void BattleLog::ApplyBombExplosionEffects(Position, const std::vector<AttackInfo>& hits) {
    Note(__func__);
    AppendAll(BombHits, hits);
}

}  // namespace morvik
