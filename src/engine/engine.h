#pragma once

// The layer under the game: what every game needs, and no rule or screen of this one. Everything runs without display
// and speakers. A way through it:
//
//     scene/     objects, components and their hooks, places, handles, templates, scenes, the frame: object.h,
//                component.h and world.h are the heart of it all; then template.h and fields.h
//     layout/    rows, columns, grids, canvases, sliders
//     drawing/   graphics, images, materials, textures; renderer.h keeps what is seen, gl_device.h draws it
//     input/     pointers, touches, keys, text entry, buttons, scrolled lists, the desktop's window
//     motion/    curves, keyframes, states
//     sound/     sources and the mixer
//     solid/     boxes in space that tell when they touch, for one minigame
//     assets/    what is loaded by path, from bundles, from the web; data files
//     device/    the phone: preferences, folders, log
//     services/  outside services and what stands in for them

namespace morvik::engine {

// Makes all component classes and kinds of assets known, before the first of them is used. More than once does no harm.
void InitializeEngine();

// The folders' own lists.
void RegisterAssetTypes();
void RegisterSceneTypes();
void RegisterLayoutTypes();
void RegisterDrawingTypes();
void RegisterInputTypes();
void RegisterMotionTypes();
void RegisterSoundTypes();
void RegisterSolidTypes();

}  // namespace morvik::engine
