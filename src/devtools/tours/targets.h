#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/object.h"

// What a tour can point at on the screen; tests/tours/README.md tells how it is written.

namespace morvik::targets {

std::optional<Vector2> ReadPoint(const std::string& word);  // "540,960"; none when it is something else

// Those that are shown, in tree order; of an action id, the highest on the screen first.
std::vector<engine::Object*> Find(const std::string& target);

// All that would take a tap on its middle.
std::vector<engine::Object*> Tappable();

// Buttons of which another one of about their size covers a quarter or more, in words; empty when there are none.
std::string ButtonsUnderOthers();

Vector2 Centre(const engine::Object& object);
// What would take a tap on the middle of the object in its place; empty when the tap reaches it.
std::string WhatCovers(const engine::Object& object);
// Moves the lists that the object lies in until its middle is in view.
void ScrollIntoView(const engine::Object& object);

std::string PathOf(const engine::Object& object);
std::string TextsOf(const engine::Object& object);  // all that is shown on it and below, joined by blanks
// A line for each object that is shown: its place, components, action id and text. None: the whole screen.
std::string DescribeTree(const engine::Object* top = nullptr);

}  // namespace morvik::targets
