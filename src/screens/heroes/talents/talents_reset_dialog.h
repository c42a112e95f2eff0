#pragma once

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;

// Offers to forget all talents of a hero, for gems or for a token.
class TalentsResetDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "HeroTalentsReset"; }
    void Configure(const std::string& ownedHeroId, const std::function<void()>& onTreeReset);

private:
    template <class T>
    T& Part(std::string_view path) {
        return *_contents->Find(path)->Get<T>();
    }

    engine::Handle<engine::Object> _contents;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(TalentsResetDialog, AbstractDialog)
};

}  // namespace morvik
