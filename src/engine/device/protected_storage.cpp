#include <openssl/evp.h>
#include <openssl/rand.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <map>
#include <memory>
#include <thread>

#include <SDL.h>

#include "core/json/json_text.h"
#include "core/support/checksum.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/folder_lock.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"

namespace morvik::engine {

namespace {

using Secrets = std::map<std::string, std::string, std::less<>>;

// They are encrypted. What they hold cannot be fetched again, so it is there twice.
constexpr const char* ProtectedFiles[] = {"/protected", "/protected.copy"};

// Each begins with a line that tells where its key is. A nonce, a tag and the encrypted text follow.
constexpr std::string_view KeyInFile = "Encrypted with the key of a file\n";
constexpr std::string_view KeyInKeyring = "Encrypted with the key in the keyring\n";
constexpr size_t NonceSize = 12, TagSize = 16;

const uint8_t* BytesOf(std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); }
uint8_t* BytesOf(std::string& text) { return reinterpret_cast<uint8_t*>(text.data()); }

void CheckCrypto(bool worked) {
    if (!worked) throw InvalidOperationException("The credentials cannot be encrypted");
}

// ---- the key: a line of text ----

std::string NewKey() {
    std::array<uint8_t, 32> chance;
    CheckCrypto(RAND_bytes(chance.data(), chance.size()) == 1);
    std::string key(45, 0);
    key.resize(EVP_EncodeBlock(BytesOf(key), chance.data(), chance.size()));
    return key;
}

// Apart from all that the game keeps, so that a copy of that does not hold the account.
std::string KeyPath() {
    const char *const state = std::getenv("XDG_STATE_HOME"), *const home = std::getenv("HOME");
    if (state && *state) return std::string(state) + "/morvik/key";
    return home ? std::string(home) + "/.local/state/morvik/key" : Folders::Private() + ".key";
}

// Two games may begin at once: whoever makes a key looks again under this lock, so that the first one's counts for all.
// It has a folder of its own, for the key may lie among what this or another game has locked.
FolderLock LockKeys() { return FolderLock(KeyPath() + ".lock"); }

std::string ReadFileKey() { return morvik::ReadFile(KeyPath()).value_or(""); }

std::string FindOrMakeFileKey() {
    std::string key = ReadFileKey();
    if (!key.empty()) return key;
    const FolderLock others = LockKeys();
    key = ReadFileKey();
    if (!key.empty()) return key;
    key = NewKey();
    return WriteFile(KeyPath(), key, Keep::AfterPowerCut) ? key : "";
}

// Not for the folders of tests and developers.
bool IsPlayersOwnFolder() {
    char* const own = SDL_GetPrefPath(nullptr, "morvik");
    const bool isWithin = own && (Folders::Private() + "/").starts_with(own);
    SDL_free(own);
    return isWithin;
}

// The desktop's own tools. They may ask the player to open the keyring; the question goes away after two minutes, or
// with the game.
std::string Tool(const std::string& command) {
    return "exec setpriv --pdeathsig TERM timeout 120 " + command + " 2>/dev/null";
}

// The first line of its answer. None when it fails, as it does without a keyring.
std::optional<std::string> Ask(const std::string& command) {
    std::FILE* const answer = popen(Tool(command).c_str(), "re");
    if (!answer) return std::nullopt;
    std::string all;
    char part[256];
    // Not by the stream: the end of the game would wait for one that is being read.
    for (ssize_t size; (size = read(fileno(answer), part, sizeof part)) > 0;) all.append(part, size);
    return pclose(answer) == 0 ? std::optional(all.substr(0, all.find('\n'))) : std::nullopt;
}

std::string LookUpInKeyring() { return Ask("secret-tool lookup application morvik").value_or(""); }

// In place of no other key that the keyring may hold: what is kept for other servers is encrypted with that.
bool StoreInKeyring(const std::string& key) {
    const std::string made = std::to_string(std::time(nullptr));
    std::FILE* const tool =
        popen(Tool("secret-tool store --label=Morvik application morvik made " + made).c_str(), "we");
    if (!tool) return false;
    std::fputs(key.c_str(), tool);
    return pclose(tool) == 0;
}

// Whoever has refused to make a keyring, or to open it, is not asked again for what can be kept without.
std::string RefusalPath() { return KeyPath() + ".refused"; }
void RememberRefusal() { WriteFile(RefusalPath(), "Remove this file to be asked for a keyring again.\n"); }

// Of the desktop's own keyring, without a question to the player.
bool KeyringSays(const std::string& question, const char* answer) {
    return Ask("dbus-send --session --print-reply=literal --dest=org.freedesktop.secrets /org/freedesktop/secrets" +
               question)
        .value_or("")
        .ends_with(answer);
}
bool KeyringIsMissing() { return KeyringSays(" org.freedesktop.Secret.Service.ReadAlias string:default", " /"); }
bool KeyringIsClosed() {
    return KeyringSays(
        "/aliases/default org.freedesktop.DBus.Properties.Get string:org.freedesktop.Secret.Collection string:Locked",
        "true");
}

std::string FindOrMakeKeyringKey() {
    const FolderLock others(KeyPath() + ".keyring.lock");  // frames may wait for that of the file's key
    // Another game may have asked meanwhile. Some keyrings that are closed or missing ask at whatever they are told, so
    // the first are left alone, and the others are asked for nothing but a new one.
    if (std::filesystem::exists(RefusalPath()) || KeyringIsClosed()) return "";
    if (!KeyringIsMissing()) {
        const std::string key = LookUpInKeyring();
        if (!key.empty()) return key;
        const std::optional<std::string> found = Ask("secret-tool search application morvik");
        if (found != "") {  // there is no keyring, or the player has refused what is in it
            if (found) RememberRefusal();
            return "";
        }
    }
    const std::string key = StoreInKeyring(NewKey()) ? LookUpInKeyring() : "";
    if (key.empty()) RememberRefusal();
    return key;
}

// Once the keyring was asked for it; empty when it did not tell. Nobody is asked twice in a run of the game.
std::optional<std::string> KeyringKey;

// ---- encryption ----

class Cipher {
public:
    Cipher(bool encrypt, const std::string& key, const uint8_t* nonce) {
        std::array<uint8_t, 32> digest;
        CheckCrypto(EVP_Digest(key.data(), key.size(), digest.data(), nullptr, EVP_sha256(), nullptr) == 1 &&
                    EVP_CipherInit_ex(Context.get(), EVP_aes_256_gcm(), nullptr, digest.data(), nonce, encrypt) == 1);
    }
    // The heading is not encrypted, but cannot be changed either.
    std::string Run(std::string_view heading, std::string_view text) {
        std::string result(text.size(), 0);
        int size = 0;
        CheckCrypto(EVP_CipherUpdate(Context.get(), nullptr, &size, BytesOf(heading), heading.size()) == 1 &&
                    EVP_CipherUpdate(Context.get(), BytesOf(result), &size, BytesOf(text), text.size()) == 1);
        return result;
    }
    bool Finish() {
        uint8_t nothing[16];
        int size = 0;
        return EVP_CipherFinal_ex(Context.get(), nothing, &size) == 1;
    }

    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> Context{EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
};

std::string Encrypt(std::string_view heading, const std::string& key, std::string_view text) {
    std::string nonce(NonceSize, 0), tag(TagSize, 0);
    CheckCrypto(RAND_bytes(BytesOf(nonce), NonceSize) == 1);
    Cipher cipher(true, key, BytesOf(nonce));
    const std::string encrypted = cipher.Run(heading, text);
    CheckCrypto(cipher.Finish() &&
                EVP_CIPHER_CTX_ctrl(cipher.Context.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data()) == 1);
    return std::string(heading) + nonce + tag + encrypted;
}

// None when it was changed, or encrypted with another key.
std::optional<std::string> Decrypt(std::string_view heading, const std::string& key, std::string_view content) {
    content.remove_prefix(heading.size());
    if (content.size() < NonceSize + TagSize) return std::nullopt;
    std::string tag(content.substr(NonceSize, TagSize));
    Cipher cipher(false, key, BytesOf(content));
    std::string text = cipher.Run(heading, content.substr(NonceSize + TagSize));
    CheckCrypto(EVP_CIPHER_CTX_ctrl(cipher.Context.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data()) == 1);
    return cipher.Finish() ? std::optional(text) : std::nullopt;
}

// ---- the files ----

// Earlier builds wrote a clear line for each change of a key: a tab, then "s" and the value, or "-".
Secrets ReadClearLines(std::string_view content) {
    Secrets all, sound;
    for (size_t end; (end = content.find('\n')) != content.npos; content.remove_prefix(end + 1)) {
        const std::string_view line = content.substr(0, end);
        const size_t tab = line.find('\t');
        if (tab == line.npos) continue;
        const std::string key(line.substr(0, tab));
        all.erase(key);
        if (line.substr(tab + 1).starts_with('s')) all[key] = line.substr(tab + 2);
    }
    for (const auto& [key, value] : all) {
        const auto checksum = all.find(key + ".checksum");
        if (!key.ends_with(".checksum") && (checksum == all.end() || checksum->second == ChecksumOf(value)))
            sound[key] = value;
    }
    return sound;
}

std::optional<Secrets> ReadSecrets(std::string_view content) {
    const bool inKeyring = content.starts_with(KeyInKeyring);
    if (!inKeyring && !content.starts_with(KeyInFile)) {
        Secrets clear = ReadClearLines(content);
        return clear.empty() ? std::nullopt : std::optional(clear);
    }
    if (inKeyring && !KeyringKey) KeyringKey = LookUpInKeyring();
    const std::string key = inKeyring ? *KeyringKey : ReadFileKey();
    const auto text = Decrypt(inKeyring ? KeyInKeyring : KeyInFile, key, content);
    if (!text) return std::nullopt;
    Secrets secrets;
    const JsonNode json = ParseJson(*text);
    for (const auto& [name, value] : json.Fields()) secrets[std::string(name.Str())] = value.Str();
    return secrets;
}

void MoveIntoKeyring();

void SaveSecrets(const Secrets& secrets) {
    JsonNode json;
    for (const auto& [name, value] : secrets) json.AddField(name, JsonNode(value));
    const bool usesKeyring = IsPlayersOwnFolder() && !KeyringKey.value_or("").empty();
    const std::string key = usesKeyring ? *KeyringKey : FindOrMakeFileKey();
    if (key.empty()) return EngineLog::Write(LogKind::Error, "The credentials cannot be stored without a key");
    const std::string content = Encrypt(usesKeyring ? KeyInKeyring : KeyInFile, key, ToJsonText(json));
    for (const char* file : ProtectedFiles) WriteFile(Folders::Private() + file, content, Keep::AfterPowerCut);
    MoveIntoKeyring();
}

// The right key may be back tomorrow: the keyring is closed, or the folder has come from another computer.
std::exception_ptr KeyOutOfReach(bool inKeyring) {
    const std::string advice =
        inKeyring ? "The desktop's keyring, which guards your login, stays closed, or is not the one that you had when "
                    "you played last. Open that one"
                  : "Your login needs the key of the computer where you played last, which is there in " + KeyPath() +
                        ". Copy it to the same place here, keep the one that it replaces,";
    return std::make_exception_ptr(KeyOutOfReachException(
        advice + " and start the game again.\nIf it is gone for good, remove " + Folders::Private() + "/protected*"));
}

// Empty for a new player only: what is there but cannot be read now must not be replaced by a new one's.
Secrets LoadSecrets() {
    std::exception_ptr unreadable;
    const auto putAside = [](const std::string& path) {
        EngineLog::Write(LogKind::Warning, "Damaged credentials were set aside: " + PutAside(path));
    };
    for (const char* file : ProtectedFiles) {
        const std::string path = Folders::Private() + file;
        std::optional<std::string> content;
        try {
            content = morvik::ReadFile(path);
        } catch (const InputOutputException&) {
            unreadable = std::current_exception();
        }
        if (!content) continue;
        const bool inKeyring = content->starts_with(KeyInKeyring), inFile = content->starts_with(KeyInFile);
        if (const std::optional<Secrets> secrets = ReadSecrets(*content)) {
            const bool isCopy = file != ProtectedFiles[0];
            if (isCopy && unreadable) putAside(Folders::Private() + ProtectedFiles[0]);
            if (isCopy || !(inKeyring || inFile)) SaveSecrets(*secrets);
            MoveIntoKeyring();
            return *secrets;
        }
        if (inKeyring || inFile) {
            unreadable = KeyOutOfReach(inKeyring);
        } else {
            putAside(path);
        }
    }
    if (unreadable) std::rethrow_exception(unreadable);
    ReadFileKey();  // a new player's credentials could not be stored when it cannot be read
    return {};
}

// The desktop may first ask the player to open or to make a keyring. The game goes on meanwhile, and keeps the
// credentials with the key of a file until the keyring has one.
void MoveIntoKeyring() {
    static bool asked = false;
    if (asked || KeyringKey || !IsPlayersOwnFolder() || std::filesystem::exists(RefusalPath())) return;
    asked = true;
    const auto move = [] {
        sigset_t pipe;  // the tool may be gone before it has read the key
        sigemptyset(&pipe);
        sigaddset(&pipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &pipe, nullptr);
        const std::string key = FindOrMakeKeyringKey();
        if (key.empty()) return;
        World::Post([key] {
            KeyringKey = key;
            SaveSecrets(LoadSecrets());
        });
    };
    // Several programs begin there: not beside the first picture.
    World::Post([move] { World::Current().AtEndOfFrame([move] { std::thread(move).detach(); }); });
}

}  // namespace

std::optional<std::string> ProtectedStorage::Get(std::string_view key) {
    const Secrets secrets = LoadSecrets();
    const auto found = secrets.find(key);
    return found == secrets.end() ? std::nullopt : std::optional(found->second);
}

void ProtectedStorage::Set(std::string_view key, std::string_view value) {
    Secrets secrets = LoadSecrets();
    secrets[std::string(key)] = value;
    SaveSecrets(secrets);
}

void ProtectedStorage::SetAside() {
    for (const char* file : ProtectedFiles) PutAside(Folders::Private() + file);
    if (KeyringKey == "") RememberRefusal();
}

void ProtectedStorage::Delete(std::string_view key) {
    Secrets secrets = LoadSecrets();
    secrets.erase(std::string(key));
    SaveSecrets(secrets);
}

}  // namespace morvik::engine
