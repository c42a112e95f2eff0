/*
 * Checks how services find each other and in which order they start. Small components declare
 * their needs through injected fields, a helper puts them with a Registry on an inactive object,
 * and activating that object starts them. Each start is noted in the global StartOrder, which the
 * tests compare with the order the needs demand. Others cover copied data assets, screen changes
 * and scenes that come later.
 */
#include <gtest/gtest.h>

#include "client/runtime/device_info.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/renderer.h"
#include "engine/scene/world.h"

namespace morvik {
namespace {

std::vector<std::string> StartOrder;

class Plain : public ZorBehaviour {
protected:
    void Initialize() override {
        // The name is noted before the possible failure, so a service that fails still shows up in
        // StartOrder.
        StartOrder.push_back(ActualType().Name());
        if (Fails) throw GameLogicException("cannot start");
        ZorBehaviour::Initialize();
    }

public:
    bool Fails = false;
    COMPONENT(Plain, ZorBehaviour)
};
COMPONENT_FIELDS(Plain) = {};

class Store : public Plain {
    COMPONENT(Store, Plain)
};
COMPONENT_FIELDS(Store) = {};

class Wallet : public Plain {
public:
    engine::Handle<Store> _store;
    engine::Handle<Store> _sameStore;
    COMPONENT(Wallet, Plain)
};
COMPONENT_FIELDS(Wallet) = {INJECT(_store), INJECT(_sameStore)};

class Shop : public Plain {
public:
    engine::Handle<Wallet> _wallet;
    COMPONENT(Shop, Plain)
};
COMPONENT_FIELDS(Shop) = {INJECT(_wallet)};

class Chat : public Plain {
public:
    engine::Handle<Shop> _shop;
    COMPONENT(Chat, Plain)
};
// An optional need doesn't hold back the start, so Chat may start before Shop.
COMPONENT_FIELDS(Chat) = {INJECT_OPTIONAL(_shop)};

class Prices : public engine::DataAsset {
public:
    // Each call must give a new object, since the tests tell copies apart by their addresses.
    DataAsset* Copy() const override { return new Prices; }
};

class Lost : public Plain {
public:
    engine::Handle<Prices> _nobodyHasIt;
    COMPONENT(Lost, Plain)
};
COMPONENT_FIELDS(Lost) = {INJECT(_nobodyHasIt)};

class Single : public ZorSingletonBehavior {
    COMPONENT(Single, ZorSingletonBehavior)
};
COMPONENT_FIELDS(Single) = {};

class Header : public ZorBehaviour {
public:
    bool BelowNotch = false, Tall = false;

protected:
    void SetScreenSizeDependantElements() override {
        BelowNotch = DeviceInfo::HasNotch();
        Tall = DeviceInfo::IsTallDisplay();
    }
    COMPONENT(Header, ZorBehaviour)
};
COMPONENT_FIELDS(Header) = {};

class WiringTest : public testing::Test {
protected:
    // A scene whose objects appear all at once, in this order.
    template <class... Services>
    engine::Object& Scene() {
        StartOrder.clear();
        engine::Object& scene = engine::Object::Create("Services");
        // The object stays off until the caller activates it, so that no service starts before the
        // whole set is in place and the tests can still change one, for example make it fail.
        scene.SetActive(false);
        auto& registry = scene.Add<Registry>();
        (registry.StaticComponents.emplace_back(scene.Add<Services>()), ...);
        return scene;
    }
    engine::World _world;
};

TEST_F(WiringTest, ServicesStartInTheOrderOfTheirNeeds) {
    // Chat starts first because its need is optional. Shop waits for Wallet and Wallet for Store,
    // so the remaining three start in the reverse of the order they were added in.
    Scene<Chat, Shop, Wallet, Store>().SetActive(true);
    EXPECT_EQ(StartOrder, (std::vector<std::string>{"Chat", "Store", "Wallet", "Shop"}));
}

TEST_F(WiringTest, AFailingStartStopsOnlyThoseThatWaitForIt) {
    engine::Object& scene = Scene<Shop, Wallet, Chat, Store>();
    engine::Object& other = engine::Object::Create("other", &scene);
    // This second Shop sits on a child object and isn't in the registry's list, yet it too must
    // stay unstarted when Wallet fails.
    other.Add<Shop>();
    scene.Get<Wallet>()->Fails = true;
    scene.SetActive(true);
    EXPECT_EQ(StartOrder, (std::vector<std::string>{"Chat", "Store", "Wallet"}));
    EXPECT_FALSE(scene.Get<Shop>()->IsInitialized());
}

TEST_F(WiringTest, AMissingServiceIsNamed) {
    std::string message;
    const Subscription lines =
        engine::EngineLog::Line.Subscribe([&](const engine::LogLine& line) { message = line.Message; });
    Scene<Lost>().SetActive(true);
    EXPECT_NE(message.find("Asked for unregistered object of type Prices"), message.npos);
    // Lost can't get its Prices, so its Initialize isn't reached at all and the log line is the
    // only trace.
    EXPECT_TRUE(StartOrder.empty());
}

TEST_F(WiringTest, DataAssetsAreCopiedOnceForEachTypeAskedFor) {
    Prices original;
    Registry& registry = *Scene<>().Get<Registry>();
    registry.RegisterComponent(original);
    const Prices& copy = registry.Get<Prices>();
    EXPECT_NE(&copy, &original);
    EXPECT_EQ(&registry.Get<Prices>(), &copy);
    // Copies are kept by the type asked for: asking for Prices twice gives one copy, while asking
    // for the base type gives another.
    EXPECT_NE(&registry.Get<engine::DataAsset>(), &copy);
}

TEST_F(WiringTest, InjectionMayComeBeforeCreation) {
    engine::Object& scene = Scene<Store>();
    engine::Object& dialog = engine::Object::Create("dialog");
    dialog.SetActive(false);
    auto& wallet = dialog.Add<Wallet>();
    // Fills the handles although both objects are still inactive and Store hasn't started.
    wallet.EnsureInjection();
    EXPECT_EQ(wallet._store.Get(), scene.Get<Store>());
    EXPECT_FALSE(wallet.IsInitialized());
    scene.SetActive(true);
    // Once Store has started, the wallet starts as well, though its dialog is still hidden.
    // Showing the dialog later must not start it again, so "Wallet" appears once.
    EXPECT_TRUE(wallet.IsInitialized());
    dialog.SetActive(true);
    EXPECT_EQ(StartOrder, (std::vector<std::string>{"Store", "Wallet"}));
}

TEST_F(WiringTest, AHiddenScreenFollowsAResizeAndTheNotchStays) {
    // The device is shared by the whole process, so a copy is taken here and put back at the end.
    const engine::Device device = engine::Device::Current();
    const Header& header = engine::Object::Create("screen").Add<Header>();
    // The header is hidden before anything changes, so its flags can only become true if the
    // resize also reaches inactive objects.
    header.Owner().SetActive(false);
    engine::Device::Current().SetNotch(true);
    engine::Renderer::Current().Resize(500, 1100);
    _world.ResizeScreen();
    EXPECT_TRUE(header.BelowNotch);
    EXPECT_TRUE(header.Tall);
    engine::Renderer::Current().Resize(1080, 1920);
    engine::Device::Current() = device;
}

TEST_F(WiringTest, LaterScenesHandTheirServicesOver) {
    Scene<Store>().SetActive(true);
    engine::Object& second = Scene<Shop, Wallet>();
    second.SetActive(true);
    // Scene cleared the list, so Store from the first scene is missing here. Wallet still starts
    // because it finds that Store, which means the services went to the first registry; the second
    // scene's own registry is gone.
    EXPECT_EQ(StartOrder, (std::vector<std::string>{"Wallet", "Shop"}));
    EXPECT_EQ(second.Get<Registry>(), nullptr);

    Scene<Single>().SetActive(true);
    engine::Object& again = Scene<Single>();
    again.SetActive(true);
    // A second instance of a singleton doesn't survive beside the first.
    EXPECT_EQ(again.Get<Single>(), nullptr);
}

}  // namespace
}  // namespace morvik
