/*
 * Declares the screen that waits for bundle downloads and the component that draws their progress.
 * The screen owns the course of the wait and the action that follows it; the view only shows
 * numbers. Prepare comes before the wait, since it makes the view and stores the action.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/stack/activity.h"

namespace morvik {

namespace engine {
class Slider;
}
class AssetBundlesManager;
class StyledText;

class DownloadAssetsViewController : public engine::Component {
public:
    void OnFrame() override;

protected:
    // Drawn at once, so that stale values are not seen until the next frame.
    void OnEnabled() override { OnFrame(); }

private:
    engine::Handle<engine::Slider> _progressBar;
    engine::Handle<StyledText> _downloadSize;

    COMPONENT(DownloadAssetsViewController, engine::Component)
};

// Holds the player while bundles that are needed now are downloaded, and closes itself when they are there.
class DownloadingAssetsActivity : public Activity {
public:
    // `onFinished` is kept until the downloads are done; the opener's default passes an empty one.
    void Prepare(std::function<void()> onFinished);

    std::string Name() const override { return "DownloadingAssets"; }
    bool IsFullScreen() const override { return true; }
    void Enter() override;
    void Leave() override;
    bool HandleBackAction() override;

private:
    void Finish();
    void ShowErrorDialog();

    engine::Handle<DownloadAssetsViewController> _view;
    engine::Handle<AssetBundlesManager> _assetBundlesManager;
    std::function<void()> _finishedAction;
    std::vector<Subscription> _subscriptions;
    double _activityStartTime = 0;

    COMPONENT(DownloadingAssetsActivity, Activity)
};

}  // namespace morvik
