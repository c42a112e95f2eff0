#pragma once

#include <functional>
#include <string>
#include <vector>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

// Offers the orders below their button, and stores the chosen one in `setting`, which must outlive the menu. An
// order's text is its name in lower case after the prefix.
template <class Sorting>
void ShowSortMenu(ActivityManager& manager, GenericButton& button, const char* keyPrefix,
                  const std::vector<Sorting>& offered, Sorting& setting, const std::function<void()>& onChosen) {
    std::vector<ButtonInfo> entries;
    for (const Sorting sorting : offered) {
        const auto choose = [&manager, &setting, sorting, onChosen] {
            setting = sorting;
            onChosen();
            manager.HideInformationBox();
        };
        entries.emplace_back(keyPrefix + Language::Lower(sorting), choose,
                             sorting == setting ? ButtonStyle::Highlighted : ButtonStyle::Darkened);
    }
    manager.ShowInformationBox("common.sortby", button.Transform(), VerticalPosition::Bottom, entries);
}

}  // namespace morvik
