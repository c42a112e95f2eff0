/*
 * Loads the scene "Main" beside the opening one and moves a bar along frame by frame, telling
 * AppFlow of the start and the end.
 */
#include "app/boot.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/services/app_flow.h"
#include "client/services/user_settings.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(Boot) = {
    FIELD(_progress),
};

void Boot::OnCreated() {
    const LanguageType language = UserSettings::Settings().GameLanguage;
    if (Language::Current() != language) Language::Load(language);
    SampleMonotonicClock();
    _bootTimer = RealTimer::Start();
    AppFlow::SceneLoadStarted.Fire(UserSettings::FirstTime());
}

void Boot::OnFrame() {
    if (!_loadOperation) {
        _progress->Transform().SetAnchors({0, 0}, {0, 1});
        // Calls 1 to 3 return here, so the load starts in the fourth.
        if (++_frameCounter <= 3) return;  // the first picture stands before the loading begins
        engine::Scenes::SetLoadingBudget(12);
        _loadOperation = engine::Scenes::LoadAsync("Main", engine::Scenes::Mode::Additive);
        return;
    }
    const float shown = _progress->Transform().AnchorMax().x;
    // The bar does not move back: if 0.4 is shown and the load reports 0.3, it stays at 0.4.
    _progress->Transform().SetAnchors({0, 0}, {std::max(_loadOperation->Progress(), shown), 1});
    // Frames can go on after the load is done, so _loaded lets SceneLoaded fire only once.
    if (!_loadOperation->IsDone() || _loaded) return;
    _loaded = true;
    AppFlow::SceneLoaded.Fire(_bootTimer.ElapsedMillis() / 1000.0f, UserSettings::FirstTime());
    engine::Scenes::SetLoadingBudget(2);
}

}  // namespace morvik
