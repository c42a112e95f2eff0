/*
 * Lists for JSON the three members of a war's rules.
 */
#include "rules/social/alliance/war_rule_configuration.h"

namespace morvik {

MODEL_MEMBERS(WarRuleConfiguration) = {MEMBER(Id), MEMBER(EnemySupportType), MEMBER(EnemySupportStrengthPerMil)};

}  // namespace morvik
