#pragma once

namespace morvik {

class ClientConfigAndId;
class LogicConfiguration;

// For whoever reads rules that people write: fails when they contradict themselves or cannot be initialised, with a
// JsonException whose path begins with the part, "battle.heroes[3].specialId", and whose message names the entry and
// says in plain words what is wrong. Players are not stopped by this: they go on with whatever Apply() can build.
//
// `inUse` are the rules that this changes value by value while people play. Their events may lose all quest lines.
void RefuseContradictions(const ClientConfigAndId& configuration, const LogicConfiguration* inUse = nullptr);

// What the tables of references and amounts cannot say. Each fails with a Contradiction.
void CheckLevels(const LogicConfiguration& rules);
void CheckCalendars(const LogicConfiguration& rules, const LogicConfiguration* inUse);
void CheckGrowth(const LogicConfiguration& rules);
void CheckIsland(const LogicConfiguration& rules);
void CheckShop(const LogicConfiguration& rules);  // when they are initialised

}  // namespace morvik
