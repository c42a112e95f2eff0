/*
 * Turns a configured family bonus into numbers by adding the increments that the member count has
 * reached to a base value, and lists a bonus with its character for the end of a special.
 */
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"

#include "rules/battle/board/records/use_special_info.h"

namespace morvik {

MODEL_MEMBERS(FamilyBonusConfiguration) = {TYPE_TAG(BonusType),
                                           MEMBER(Id),
                                           MEMBER(IncrementFor2Members),
                                           MEMBER(IncrementFor3Members),
                                           MEMBER(IncrementFor4Members),
                                           MEMBER(IncrementFor5Members),
                                           MEMBER(NoMinimumMemberCount, Optional)};

// With a base of 1050, increments of 50 for two and for three members and a count of 3, the result
// is 1050 + 50 + 50 = 1150. An override of 1 adds no increment and still needs a real count above
// 1 or NoMinimumMemberCount.
int32_t FamilyBonusInstance::Value(int32_t base, int32_t neutral, int32_t familyMembersOverride) const {
    if (!CanApplyBonus(familyMembersOverride)) return neutral;
    return base + Increments(familyMembersOverride >= 1 ? familyMembersOverride : FamilyMembers);
}

void FamilyBonusInstance::MarkFamilyBonusAsActiveForSpecial(UseSpecialInfo& useSpecialInfo,
                                                            CharacterInstance& character) {
    auto& active = useSpecialInfo.CharactersToActiveFamilyBonuses;
    if (!active.ContainsKey(&character)) active.Add(&character, {});
    active.Item(&character).push_back(this);
}

std::string FamilyBonusInstance::GetTextParameter(std::string_view name) const {
    return name == "familymembers" ? std::to_string(FamilyMembers) : "";
}

}  // namespace morvik
