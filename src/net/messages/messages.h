#pragma once

namespace morvik {

// Makes all messages known to the mapper, and with them what travels inside. Every program that has a connection calls
// it before it reads any; calling it again does nothing.
void RegisterMessages();

}  // namespace morvik
