#include <fcntl.h>
#include <malloc.h>
#include <unistd.h>
#include <cstdio>

#include "app/game.h"
#include "core/support/errors.h"

int main(int argc, char** argv) {
    using namespace morvik;
    // A standard descriptor that is closed would be given to the first file, and log lines would land in that.
    int spare = 0;
    while (spare >= 0 && spare <= STDERR_FILENO) spare = open("/dev/null", O_RDWR);
    close(spare);
    // Pictures come and go by the megabyte. Left to itself, the allocator keeps the holes that they leave.
    mallopt(M_MMAP_THRESHOLD, 2 << 20);
    mallopt(M_TRIM_THRESHOLD, 8 << 20);
    mallopt(M_ARENA_MAX, 2);
    try {
        const Options options = Options::Parse(argc, argv);
        if (options.Help) {
            std::fputs(Options::HelpText().c_str(), stdout);
            return 0;
        }
        return RunGame(options);
    } catch (const ArgumentException& error) {
        std::fprintf(stderr, "%s\n--help lists all switches.\n", error.what());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", TypeNameOf(error).c_str(), error.what());
        return 1;
    }
}
