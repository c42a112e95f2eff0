#pragma once

#include <string>

namespace morvik {

// The life of all that the app keeps for one player. Services and screens keep it in the engine's world, which is
// replaced when the scope ends: nothing there needs a reset. Of what is stored, only the device's own stays.
class PlayerScope {
public:
    // Another player begins on this device. The app begins anew after this frame.
    static void End();
    // For whoever runs the frames: whether the world must go.
    static bool HasJustEnded();

    static void NotePreference(const std::string& key);  // one that ends with the scope
};

}  // namespace morvik
