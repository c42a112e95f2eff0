#pragma once

namespace morvik {

class MiniGameConfiguration {
public:
    bool Enabled = false;
};

}  // namespace morvik
