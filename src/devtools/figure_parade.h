#pragma once

namespace morvik {

// "templates/devtools/heroes" and "templates/devtools/enemies", which tours open: all figures in motion.
void RegisterFigureParade();

}  // namespace morvik
