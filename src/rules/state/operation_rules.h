#pragma once

#include <map>
#include <type_traits>

#include "rules/state/operation.h"

namespace morvik {

class GameProgress;

// The rule of every type of operation. One line for each:
//
//     rules.Add<AcceptTermsOfServiceOperation>([](GameProgress& state, auto& operation) { ... });
//
// The rule answers an OperationResult, or nothing for one that cannot refuse. The same line makes the class known under
// its tag. Each feature has one function of such lines; operation_rules.cpp lists them.
class OperationRules {
public:
    // Complete from its first use on.
    static OperationRules& Instance();

    template <class T, class Rule>
    void Add(Rule) {
        static_assert(std::is_empty_v<Rule>, "a rule captures nothing");
        ModelFamilyOf<Operation>().Add<T>();
        _rules[T().OperationType()] = [](GameProgress& state, Operation& operation) {
            T& own = static_cast<T&>(operation);
            if constexpr (std::is_void_v<decltype(Rule()(state, own))>) {
                Rule()(state, own);
                return OperationResult::Ok;
            } else {
                return Rule()(state, own);
            }
        };
    }

    // The server acts on the operation; the player's state stays as it is.
    template <class T>
    void AddWithoutLocalChange() {
        Add<T>([](GameProgress&, T&) {});
    }

    // Fails with "Unsupported operation type " for one that has no line.
    OperationResult Apply(GameProgress& state, Operation& operation) const;

private:
    OperationRules();

    std::map<OperationType, OperationResult (*)(GameProgress& state, Operation& operation)> _rules;
};

// Makes all operations and pending operations known to the mapper. Every program calls it before it reads any; calling
// it again does nothing.
inline void RegisterRules() { OperationRules::Instance(); }

// The features.
void AddRootOperations(OperationRules& rules);
void AddItemOperations(OperationRules& rules);
void AddBaseOperations(OperationRules& rules);
void AddProductionOperations(OperationRules& rules);
void AddRewardOperations(OperationRules& rules);
void AddShopOperations(OperationRules& rules);

}  // namespace morvik
