/*
 * Notes bare return addresses when an error is constructed and turns them into names and lines
 * only when StackTrace() is asked for. There libbacktrace calls AddFrame for each function it
 * finds, which appends one line to the trace, and afterwards the line tables are let go.
 * ToFullString and InnermostMessage walk the chain of inner errors through ForEachError.
 */
#include "core/support/errors.h"

#include <cxxabi.h>
#include <execinfo.h>
#include <sys/mman.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string_view>

#include "core/support/type_name.h"

// Of libbacktrace, which comes with the compiler; its header is out of reach for others.
extern "C" {
struct backtrace_state;
using backtrace_error_callback = void (*)(void* data, const char* message, int code);
backtrace_state* backtrace_create_state(const char* program, int threaded, backtrace_error_callback, void* data);
int backtrace_pcinfo(backtrace_state*, uintptr_t address,
                     int (*)(void* data, uintptr_t address, const char* file, int line, const char* function),
                     backtrace_error_callback, void* data);
// Only the addresses of these two count; their contents are never read.
extern char __executable_start, _end;  // of the linker: where the running program lies
}

namespace morvik {

namespace {

// The innermost calls are noted first, so a deeper stack loses its outermost ones.
constexpr int DeepestTrace = 48;

void IgnoreError(void*, const char*, int) {}

// "morvik::Forge::Start" without parameters.
std::string FunctionName(const char* symbol) {
    int status = 0;
    // The demangler allocates with malloc, hence std::free. It gives null for a name that is not
    // mangled, such as "main", which is then used as it stands.
    const std::unique_ptr<char, void (*)(void*)> demangled(abi::__cxa_demangle(symbol, nullptr, nullptr, &status),
                                                           std::free);
    std::string name = demangled ? demangled.get() : symbol;
    constexpr std::string_view anonymous = "(anonymous namespace)::";
    for (size_t at; (at = name.find(anonymous)) != name.npos;) name.erase(at, anonymous.size());
    int templates = 0;
    for (size_t i = 0; i < name.size(); i++) {
        // A parenthesis within template arguments, or the one in "operator()", does not start the
        // parameters: "Box<void (int)>::Put(int)" becomes "Box<void (int)>::Put".
        templates += (name[i] == '<') - (name[i] == '>');
        if (name[i] == '(' && templates == 0 && !name.substr(0, i).ends_with("operator")) return name.substr(0, i);
    }
    return name;
}

int AddFrame(void* data, uintptr_t, const char* file, int line, const char* function) {
    // Returning 0 goes on with the next function; one without a name leaves no line.
    if (!function) return 0;
    const std::string name = FunctionName(function);
    auto& trace = *static_cast<std::string*>(data);
    // The innermost ones are the constructors of the error itself.
    if (trace.empty() && (name.ends_with("Exception") || name.ends_with("backtrace"))) return 0;
    const std::string_view path = file ? file : "";
    if (!trace.empty()) trace += '\n';
    trace += "at " + name;
    if (!path.empty()) {
        trace += " (" + std::string(path.substr(path.rfind('/') + 1)) + ":" + std::to_string(line) + ")";
    }
    // Anything but 0 ends the walk, and StackTrace() breaks off its loop on it, so the calls
    // outside main are left out.
    return name == "main";
}

// A trace brings the line tables of the program's file into memory, some 50 MB. They come back when they are needed.
void LetGoOfLineTables() {
    std::error_code ignored;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", ignored);
    if (program.empty()) return;
    std::ifstream mappings("/proc/self/maps");
    for (std::string line; std::getline(mappings, line);) {
        void *start = nullptr, *end = nullptr;
        if (line.find(" r--p ") == line.npos || !line.ends_with(program) ||
            std::sscanf(line.c_str(), "%p-%p", &start, &end) != 2)
            continue;
        // A mapping that overlaps the running image holds the program's own constants and is left
        // alone; the others of the same file were mapped for reading the tables.
        const bool isRunning = end > &__executable_start && start < &_end;
        // The mapping itself stays valid, which the state kept by StackTrace() relies on: the next
        // access reads the pages from the file again.
        if (!isRunning) madvise(start, static_cast<char*>(end) - static_cast<char*>(start), MADV_DONTNEED);
    }
}

// Calls use(error) for the error and then for each inner one.
void ForEachError(const std::exception& error, const std::function<void(const std::exception&)>& use) {
    use(error);
    // Only an Exception carries an inner error; any other kind ends the chain.
    const auto* const own = dynamic_cast<const Exception*>(&error);
    if (!own || !own->Inner()) return;
    try {
        // An exception_ptr can be looked into only by throwing it. What is not a std::exception
        // ends the chain without a word.
        std::rethrow_exception(own->Inner());
    } catch (const std::exception& inner) {
        ForEachError(inner, use);
    } catch (...) {
    }
}

}  // namespace

Exception::Exception(std::string message, std::exception_ptr inner)
    : _message(std::move(message)), _inner(std::move(inner)) {
    void* addresses[DeepestTrace];
    const int count = backtrace(addresses, DeepestTrace);
    // Copies of the error share this list, which is never changed.
    _addresses = std::make_shared<const std::vector<void*>>(addresses, addresses + count);
}

std::string Exception::StackTrace() const {
    // Made once and kept, since libbacktrace has no call that frees a state. The null lets it find
    // the program's file by itself.
    static backtrace_state* const state = backtrace_create_state(nullptr, true, IgnoreError, nullptr);
    std::string trace;
    for (void* const address : *_addresses) {
        // An address is that of the instruction behind the call.
        if (backtrace_pcinfo(state, reinterpret_cast<uintptr_t>(address) - 1, AddFrame, IgnoreError, &trace)) break;
    }
    LetGoOfLineTables();
    return trace;
}

std::string GameLogicException::StackTrace() const {
    const std::string trace = Exception::StackTrace();
    std::string kept;
    for (size_t start = 0; start < trace.size();) {
        // The last line has no line break: find gives npos, min turns it into the size, and the
        // start beyond it ends the loop.
        const size_t end = std::min(trace.find('\n', start), trace.size());
        const std::string_view line(trace.data() + start, end - start);
        if (line.find("morvik::GLH::") == line.npos) kept.append(kept.empty() ? "" : "\n").append(line);
        start = end + 1;
    }
    return kept;
}

std::string TypeNameOf(const std::exception& error) { return TypeName(typeid(error)); }

std::string ToFullString(const std::exception& error) {
    std::string text;
    ForEachError(error, [&](const std::exception& each) {
        if (!text.empty()) text += "\nCaused by:\n";
        const auto* const own = dynamic_cast<const Exception*>(&each);
        // Errors from elsewhere noted no addresses, so they show just their type and message.
        text += TypeNameOf(each) + ": " + each.what() + '\n' + (own ? own->StackTrace() : "");
    });
    return text;
}

std::string InnermostMessage(const std::exception& error) {
    std::string message;
    // Each call overwrites the message, so that of the last error in the chain remains.
    ForEachError(error, [&](const std::exception& each) { message = each.what(); });
    return message;
}

}  // namespace morvik
