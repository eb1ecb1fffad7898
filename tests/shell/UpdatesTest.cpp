// A copy of the program updates its plug-in from a server in this process.
#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <QCoreApplication>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>
#include <cstdio>
#include <map>

#include "ScratchFolder.h"
#include "base/Clock.h"
#include "base/SafeFile.h"
#include "base/System.h"
#include "desk/BesideWindows.h"
#include "shell/Updates.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kSettings = "C:/Zelk/Zelk/ini/TZelkAboutFm/config.ini";

// Each object makes its own pair of Ed25519 keys, so a second Publisher serves as a stranger whose
// signatures must be refused. It owns the key and frees it at the end.
class Publisher {
 public:
  Publisher() : key_(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519")) {}
  ~Publisher() { EVP_PKEY_free(key_); }

  std::string PublicKey() const {
    BIO* file = BIO_new(BIO_s_mem());
    PEM_write_bio_PUBKEY(file, key_);
    char* text = nullptr;
    const long size = BIO_get_mem_data(file, &text);
    // The text still belongs to the BIO, so it is copied before the BIO is freed.
    const std::string pem(text, static_cast<std::size_t>(size));
    BIO_free(file);
    // An Ed25519 public key takes 44 bytes, which are 60 characters in Base64 and fit in one line
    // of PEM. So the second line, between the BEGIN and END lines, is the whole key.
    const std::size_t begin = pem.find('\n') + 1;
    return pem.substr(begin, pem.find('\n', begin) - begin);
  }

  std::string Sign(const std::string& bytes) const {
    // An Ed25519 signature has 64 bytes. The algorithm does its own hashing, so no digest is
    // named, and the data must be signed in one call.
    std::string signature(64, '\0');
    std::size_t size = signature.size();
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    EVP_DigestSignInit(context, nullptr, nullptr, nullptr, key_);
    EVP_DigestSign(context, reinterpret_cast<unsigned char*>(signature.data()), &size,
                   reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    EVP_MD_CTX_free(context);
    return signature;
  }

 private:
  EVP_PKEY* key_;
};

std::string Answer(const std::string& body) {
  return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

const std::string kEndless = "HTTP/1.1 200 OK\r\n\r\n";
// The extra empty line belongs to the body. It also keeps this text different from kEndless, since
// Serve tells the two apart by comparing the whole reply.
const std::string kSlow = "HTTP/1.1 200 OK\r\n\r\n\r\n";  // goes on with a byte now and then

// Gives each request the reply that is laid down for its first line.
class Server {
 public:
  Server() {
    // Qt's sockets work in the thread that made them. The windows' thread can serve requests while
    // the test's own thread waits for the program in Run.
    InWindowsThread([this] {
      server_ = std::make_unique<QTcpServer>();
      server_->listen(QHostAddress::LocalHost);
      QObject::connect(server_.get(), &QTcpServer::newConnection, [this] { Serve(); });
    });
  }
  ~Server() {
    InWindowsThread([this] { server_.reset(); });
  }

  std::string Address() const {
    // No port was given to listen, so the system has picked a free one.
    return "http://127.0.0.1:" + std::to_string(server_->serverPort());
  }

  // Serve takes the parts in the map's order. Keys for files end with a space, or the key of the
  // library would also fit the request for its signature.
  std::map<std::string, std::string> replies;  // by a part of the request

 private:
  void Serve() {
    QTcpSocket* socket = server_->nextPendingConnection();
    QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    QObject::connect(socket, &QTcpSocket::readyRead, socket, [this, socket] {
      const std::string request = socket->readAll().toStdString();
      for (const auto& [part, reply] : replies) {
        if (request.find(part) == std::string::npos) continue;
        socket->write(reply.data(), static_cast<qint64>(reply.size()));
        if (reply == kSlow) return Drip(*socket);
        // The connection closes only after the pending bytes are written, so a long reply still
        // goes out whole.
        if (reply != kEndless) return socket->disconnectFromHost();
        // Each portion that has gone out brings the next 10000 bytes, so the body grows until the
        // other side gives up.
        QObject::connect(socket, &QTcpSocket::bytesWritten, socket,
                         [socket] { socket->write(QByteArray(10000, 'x')); });
      }
    });
  }

  static void Drip(QTcpSocket& socket) {
    // The timer is a child of the socket and goes away with it. A byte each second keeps the
    // connection from ever falling silent, so only a limit on the total time can end such a reply.
    auto* timer = new QTimer(&socket);
    QObject::connect(timer, &QTimer::timeout, [&socket] { socket.write("\n"); });
    timer->start(1000);
  }

  std::unique_ptr<QTcpServer> server_;
};

class UpdatesTest : public testing::Test {
 protected:
  void SetUp() override {
    const fs::path built = QCoreApplication::applicationDirPath().toStdString();
    fs::create_directories(library.parent_path());
    // These are real copies because the update replaces the library; through a link it could touch
    // the one that was built. The others are only read, so links are enough.
    for (const char* file : {"zelkdesk", "libZelk25x64.so"})
      fs::copy_file(built / file, library.parent_path() / file);
    for (const char* file : {"libdesk.so", "libzelkcore.so"})
      fs::create_symlink(built / file, library.parent_path() / file);
    installed = ReadWholeFile(library);
    // Bytes after the end of an ELF library do not keep it from loading, so the new one differs
    // from the installed one and still works.
    published = installed + std::string(1000000, '\0');

    ScratchFolder::Write(kSettings, "[Updates]\r\nServer=" + server.Address() +
                                        "\r\nPublisherKey=" + publisher.PublicKey() + "\r\n");
    server.replies = {{"action=getupdate", Answer(server.Address() + "/new/\n")},
                      {"ver=7.4.6.40", Answer("Version 8")},
                      {"GET /new/libZelk25x64.so ", Answer(published)},
                      {"GET /new/libZelk25x64.so.sig ", Answer(publisher.Sign(published))}};
  }

  // The text in before runs in the same shell ahead of the program, so limits set there hold for
  // it. Errors are joined to the output, and the program must end with 0 even when an update
  // fails.
  std::string Run(const std::string& steps, const std::string& before = "") {
    const std::string program = (library.parent_path() / "zelkdesk").string();
    FILE* pipe = popen(
        (before + program + " --home " + ProductPath("C:/Zelk").string() + " " + steps + " 2>&1")
            .c_str(),
        "r");
    std::string output;
    // An int, because a char could not tell the byte 0xFF from EOF.
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    EXPECT_EQ(pclose(pipe), 0) << output;
    return output;
  }

  // Declared first, so the folder is there before the members below ask for paths, and is the last
  // to go.
  ScratchFolder folder;
  Publisher publisher;
  Server server;
  const fs::path library = ProductPath("C:/Zelk/bin/libZelk25x64.so");
  const fs::path former = library.string() + "_";
  std::string installed, published;
};

TEST(Updates, AreLookedForWhenTheLastTimeIsSixDaysAgo) {
  const ScratchFolder folder;
  // 2024 has a 29 February, so 4 March is 5 days after the 28th and 5 March is 6. Days count by
  // date and not by hours: half past midnight is enough. A date that can't be read, or none, means
  // to ask at once.
  const struct {
    std::string last;
    LocalTime now;
    bool asks;
  } cases[] = {{DateText({2024, 2, 28}), {2024, 3, 4, 23}, false},
               {DateText({2024, 2, 28}), {2024, 3, 5, 0, 30}, true},
               {"28 Feb", {2024, 3, 1}, true},
               {"", {2024, 3, 1}, true}};
  int asked = 0;
  const auto usual = std::exchange(System().httpPost, [&](auto&&...) {
    ++asked;
    return Reply();
  });
  for (const auto& one : cases) {
    ScratchFolder::Write(kSettings,
                         "[Updates]\r\nServer=x\r\nPublisherKey=x\r\nCheckDay=" + one.last);
    SetClock([&] { return one.now; });
    asked = 0;
    CheckForUpdates(UpdateCheck::kScheduled);
    // The second call must stay quiet although the first got only an empty reply: the day is noted
    // when asking, not when succeeding.
    CheckForUpdates(UpdateCheck::kScheduled);
    EXPECT_EQ(asked, one.asks ? 1 : 0) << one.last;
  }
  SetClock({});
  System().httpPost = usual;
}

TEST_F(UpdatesTest, InstallsWhatThePublisherHasSigned) {
  const std::string offer =
      "message information: New version is available!\\nVersion 8\\n"
      "Do you want to update plugin now?\n";
  // The offer comes twice: once by itself when the window opens, which takes the only No, and once
  // for the button, which is then accepted.
  EXPECT_EQ(Run("--answer No --tool 8 --press UpdatesButton --key Escape"),
            offer + offer + "message information: Plugin is updated, restart CorelDRAW.\n");
  // Compared inside EXPECT_TRUE so that a failure does not print both libraries.
  EXPECT_TRUE(ReadWholeFile(library) == published);
  EXPECT_TRUE(ReadWholeFile(former) == installed);
  EXPECT_EQ(Run("--tool 8 --key Escape"), "") << "it has looked today";
  // The former library is put aside during the update and removed by a later start of the program.
  EXPECT_FALSE(fs::exists(former));
}

TEST_F(UpdatesTest, KeepsTheInstalledLibraryWhenSomethingIsWrong) {
  const std::string noServer =
      "message error: Bad internet connection. Cannot connect to server.\n";
  const std::string notDownloaded =
      "message error: Cannot download new version, check Internet connection.\\n"
      "To update Zelk, download latest version from site and install.\n";
  const std::string noAccess =
      "message error: Cannot get access to plugin DLL, restart CorelDRAW and try again.\\n"
      "To update Zelk, download latest version from site and install.\n";
  const std::string get = "GET /new/libZelk25x64.so ";
  const std::string onDisk = ProductPath("C:/Zelk/libZelk25x64.so").string();
  // A good library with a good signature lies on the disk, so the cases with a file address fail
  // only because such an address is refused, not because nothing is found there.
  WriteFileSafely(onDisk, published);
  WriteFileSafely(onDisk + ".sig", publisher.Sign(published));

  // Cutting the reply to 500000 bytes leaves its Content-Length at the full size. In the case
  // without room, the shell limits the size of files and ignores XFSZ, so that writing returns an
  // error and does not kill the program. A folder with something in it stands in the way of the
  // former library because it can't be removed like a file.
  const struct {
    const char* what;
    std::function<void()> prepare;
    std::string says;
    const char* before = "";
  } cases[] = {
      {"nothing new", [&] { server.replies["ver=7.4.6.40"] = Answer("\n"); },
       "message information: No updates.\n"},
      {"an endless reply", [&] { server.replies["ver=7.4.6.40"] = kEndless; }, noServer},
      {"a reply that takes too long", [&] { server.replies["ver=7.4.6.40"] = kSlow; }, noServer},
      {"an error for a reply",
       [&] { server.replies["ver=7.4.6.40"] = "HTTP/1.1 500 Sorry\r\n\r\n"; }, noServer},
      {"another's signature",
       [&] {
         server.replies["GET /new/libZelk25x64.so.sig "] = Answer(Publisher().Sign(published));
       },
       notDownloaded},
      {"a library cut short", [&] { server.replies[get].resize(500000); }, notDownloaded},
      {"a file for an address",
       [&] {
         server.replies["action=getupdate"] =
             Answer("file://" + ProductPath("C:/Zelk").string() + "/");
       },
       notDownloaded},
      {"a redirection to a file",
       [&] {
         server.replies[get] =
             "HTTP/1.1 302 Found\r\nLocation: file://" + onDisk + "\r\nContent-Length: 0\r\n\r\n";
       },
       notDownloaded},
      {"no room for the new library", [] {}, noAccess, "trap '' XFSZ; ulimit -f 1000; "},
      {"a former library that can't be removed", [&] { fs::create_directories(former / "folder"); },
       noAccess},
  };
  // With today's look done, the runs below ask only when the button is pressed, and no offer comes
  // up on opening.
  Run("--answer No --tool 8 --key Escape");  // today's look
  const auto replies = server.replies;
  for (const auto& one : cases) {
    // Each case changes the replies, so the next one begins again with those of a working server.
    server.replies = replies;
    one.prepare();
    const std::string output = Run("--tool 8 --press UpdatesButton --key Escape", one.before);
    // Only the end is compared, because the offer of the new version may stand before it.
    EXPECT_TRUE(output.ends_with(one.says)) << one.what << ": " << output;
    EXPECT_TRUE(ReadWholeFile(library) == installed) << one.what;
  }
}

}  // namespace
