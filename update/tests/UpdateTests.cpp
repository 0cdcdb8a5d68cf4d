/*
 * Runs the updater from end to end: a source tree is packed and signed into a release, a web
 * server on a thread of its own serves it, and the service checks, downloads and installs it into
 * a temporary installation. The fixture prepares all this before each of its tests, and its
 * helpers follow the order the service needs: the list, then the files, then the installer.
 * Results are judged by comparing whole trees of paths and contents. Faults are brought in through
 * the server, the rights of files, or an exception thrown out of a progress report.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <linux/filter.h>
#include <linux/fs.h>
#include <linux/seccomp.h>
#include <sys/ioctl.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <filesystem>
#include <future>
#include <map>

#include "config/core/Secret.h"
#include "peers/web/UpdateService.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/text/Language.h"
#include "update/dialogs/AskUserDlg.h"
#include "update/files/EncryptXMLDoc.h"
#include "update/files/Places.h"
#include "update/files/Signature.h"
#include "update/files/UpdateHelper.h"
#include "update/install/PatchInstaller.h"
#include "update/release/UpdateReleaseBase.h"
#include "update/service/UpdateService.h"

using namespace update;
using namespace std::literals;
using testing::HasSubstr;

namespace {

using Tree = std::map<std::string, std::string>;
constexpr int c_patience = 60000;

// What bin/Verstamp.so must contain for the installed version to be read from it. The zero bytes
// are added as single characters, since a literal appended as a C string would end at the first of
// them.
std::string Stamp(const std::string& version) {
    return std::string("VELMORA") + '\x01' + "VERSION" + '\0' + "Velmora" + '\0' + version + '\0';
}

// User/own.xml and face/tip.bmp have no counterpart in the new tree and must survive an ordinary
// update.
const Tree c_old = {{"bin/Verstamp.so", Stamp("3.1.9.0")},
                    {"bin/Module.so", "old"},
                    {"same.txt", "same"},
                    {"User/own.xml", "mine"},
                    {"face/tip.bmp", "tip"},
                    {"was-a-file", "file"}};
const Tree c_new = {{"bin/Verstamp.so", Stamp("3.1.10.0")},
                    {"bin/Module.so", std::string(5000, 'n')},
                    {"same.txt", "same"},
                    {"新 Plans/a#%?.txt", "odd"},
                    {"empty", ""},
                    {"was-a-file/inner", "inner"}};

// Plays a proxy, and the server behind it, that takes only the user "me" with the password "p:w".
class Proxy : public peers::Server {
public:
    // Port 0 lets the system choose a free one; the tests ask Port() for it.
    explicit Proxy(peers::Loop& loop) : Server(loop, 0) {}

private:
    struct Client : peers::Connection {
        using Connection::Connection;
        // The first byte tells the protocols apart: 5 and 1 belong to SOCKS5, 4 is SOCKS4, and
        // anything else is an HTTP request. Each message is expected to arrive in one piece.
        void OnData(std::string_view bytes) override {
            if (bytes[0] == 1) {
                // Version 1, then the name and the password, each preceded by its length: 2 for
                // "me", 3 for "p:w". The sv literals here keep their zero bytes, which a plain C
                // string would lose.
                isKnown = bytes == "\1\2me\3p:w"sv;
                return Send(isKnown ? "\1\0"sv : "\1\1"sv);
            }
            if (bytes[0] == 4) {  // SOCKS4 knows no password
                // Eight bytes come before the user: version, command, two of port and four of
                // address. The name ends with a zero byte.
                isKnown = bytes.substr(8) == "me\0"sv;
                return Send(isKnown ? "\0\x5A\0\0\0\0\0\0"sv : "\0\x5B\0\0\0\0\0\0"sv);
            }
            // SOCKS5 sends a message starting with 5 twice. Before the password it is the
            // greeting, answered by asking for name and password; afterwards it is the request to
            // connect, answered with success.
            if (bytes[0] == 5)
                return Send(isKnown ? "\5\0\0\1\0\0\0\0\0\0"sv : "\5\2"sv);
            // A SOCKS client has already proved itself on this connection, while an HTTP proxy's
            // client has to send its credentials with each request.
            const bool mayPass = isKnown || bytes.find("Proxy-Authorization: Basic bWU6cDp3") != bytes.npos;
            if (!mayPass)
                Send("HTTP/1.0 407 Who\r\n\r\n");
            else if (bytes.find("/moved/") == bytes.npos)
                Send("HTTP/1.0 302 Found\r\nLocation: /moved/flag\r\n\r\n");
            else
                Send("HTTP/1.0 200 OK\r\n\r\n<last_version version=\"7.0.0.0\"/>");
            // The HTTP/1.0 answers carry no length, so closing the connection marks their end. The
            // redirect is therefore followed over a new connection, where the proxy wants the
            // password again.
            CloseWhenSent();
        }
        bool isKnown = false;
    };
    std::shared_ptr<peers::Connection> Greet(int socket) override { return std::make_shared<Client>(m_loop, socket); }
};

class Update : public testing::Test {
protected:
    Update() {
        // The routes are added before the thread starts, so the loop never runs while they are
        // being changed.
        peers::AddUpdateService(m_web, m_release);
        m_server = std::jthread([this] { m_loop.Run(); });
        MakeKeys(m_key, c_publicKey);
        // An empty manifest is enough for TypeFor to reach the wanted type; without the file each
        // acceptable version would be forced.
        files::Write(c_installedManifest, "<files/>");
        for (const auto& [path, content] : c_old)
            files::Write(path, content);
        for (const auto& [path, content] : c_new)
            files::Write(m_source + "/" + path, content);
        // Makes one program executable, so that a test can see the right arrive in the
        // installation.
        chmod((m_source + "/bin/Module.so").c_str(), 0755);
        m_param = {m_release, m_source, "3.1.10.0", "Velmora.exe", UPDATE_TYPE_ASK, 1, "zip", {}, {}, {}, "", m_key};
        EXPECT_EQ(Pack().message, "成功");
    }
    // Stopping makes Run return. m_server is declared last, hence destroyed first, and its join
    // would otherwise wait forever; only after it do the servers and the loop go.
    ~Update() override { m_loop.Stop(); }

    // May be called again: tests change m_source or m_param and then pack anew over the release of
    // the constructor.
    ReturnResult Pack() {
        UpdateReleaseBase packer;
        packer.setReleaseParam(m_param);
        return packer.doRelease();
    }
    // The address carries its own port, which wins over the 80 that the helpers pass along with
    // it.
    CString Address() const { return "http://127.0.0.1:" + std::to_string(m_web.Port()) + "/update"; }
    // The faults are changed on the loop's own thread, where they are read. Waiting for it makes
    // sure that the next request meets them, and keeps the captured references alive.
    void Misbehave(const peers::Faults& faults) {
        std::promise<void> done;
        m_loop.Post([&] { m_web.faults = faults, done.set_value(); });
        done.get_future().wait();
    }
    static void Await(CUpdateObj& service, int bit) {
        EXPECT_TRUE(hand::WaitUntil([&] { return service.GetUpdateState() & bit; }, c_patience));
    }
    // Calls the check directly, so the result is ready on return. The proxy file is read on the
    // way, in SetUpdateServerAddress, so a test that needs one must write it beforehand.
    void Check(CUpdateObj& service, EUpdateType type) {
        service.SetUpdateType(type);
        service.SetUpdateServerAddress(Address(), 80);
        service.CheckVersionImpl(0);
    }
    // False stands for a refused manifest and an obstacle as well as for a version that is already
    // installed.
    bool List(CUpdateObj& service) {
        service.SetUpdateServerAddress(Address(), 80);
        service.DownloadList();
        Await(service, UPDATE_STATE_LIST_LOADED);
        return service.DownloadListResult();
    }
    // Gives the error's text instead of a bool, so that a failing test shows the reason.
    static std::string Files(CUpdateObj& service) {
        service.DownloadFiles(nullptr);
        Await(service, UPDATE_STATE_FILES_LOADED);
        return service.DownloadFilesResult() ? "ok" : service.getLastError().Str();
    }
    std::string Download() {
        CUpdateObj service;
        return List(service) ? Files(service) : "no list";
    }
    // An exception thrown by `hear` leaves Install at that very report; tests use this to break an
    // installation off. Each call makes a new installer, which knows of earlier runs only what
    // lies on the disk.
    static bool Install(const std::function<void(CPatchInstaller::Status)>& hear = [](auto) {}) {
        CPatchInstaller installer([&](CPatchInstaller::Status status, LPARAM) { hear(status); });
        installer.Install();
        return installer.IsDone();
    }
    // Collects files only, under paths written as in c_old and c_new, so the trees can be compared
    // directly. The folder "system" and those starting with "update" are left out at each level;
    // empty folders do not show up either.
    static Tree Installed(const std::string& folder = "") {
        Tree tree;
        for (const files::Entry& entry : files::Find(folder + "*")) {
            if (!entry.folder)
                tree[folder + entry.name] = files::Read(entry.path);
            else if (entry.name != "system" && !entry.name.starts_with("update"))
                tree.merge(Installed(folder + entry.name + "/"));
        }
        return tree;
    }
    // The new tree with the two old files that a release does not touch.
    static Tree Updated() {
        Tree tree = c_new;
        tree.insert({*c_old.find("User/own.xml"), *c_old.find("face/tip.bmp")});
        return tree;
    }
    // Published files carry a suffix after their name, hence the patterns. Without a match, at()
    // throws and the test fails.
    std::string Stored(const std::string& pattern) const { return files::Find(m_release + "/" + pattern).at(0).path; }
    // Demands at least one replacement, so a changed format cannot turn a test into one that
    // proves nothing. Without `sign` the former signature stays beside the file and no longer fits
    // it.
    void Rewrite(const char* name, const char* from, const char* to, bool sign) {
        CString text = files::Read(m_release + name);
        ASSERT_GT(text.Replace(from, to), 0);
        files::Write(m_release + name, text.Str());
        if (sign)
            SignFile(m_release + name, m_key);
    }

    // The order matters: the paths below are built from m_outside, both servers need m_loop, and
    // the thread has to come last so that it is joined before anything it uses is gone.
    TemporaryInstallation m_outside, m_installation;
    const std::string m_release = m_outside.Folder() + "/release", m_source = m_outside.Folder() + "/source";
    const std::string m_key = m_outside.Folder() + "/key";
    RELEASE_PARAM m_param;
    peers::Loop m_loop;
    peers::WebServer m_web{m_loop, 0};
    Proxy m_proxy{m_loop};
    std::jthread m_server;
};

// Thrown out of a report to stop an installation there, as if the process had ended.
struct Killed {};

// For the calling thread the file system is one of those that take no flags with a rename.
void RefuseFolderExchange() {
    // Loads the number of the system call; for renameat2 the next step answers EINVAL, for any
    // other the jump skips that step and lets the call through.
    sock_filter steps[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_renameat2, 0, 1),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EINVAL),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    const sock_fprog filter{std::size(steps), steps};
    // The kernel demands this of a thread without privileges before it accepts a filter. A filter
    // cannot be taken off again, so the caller must be a thread that ends afterwards.
    ASSERT_EQ(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), 0);
    ASSERT_EQ(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter), 0);
}

// The installation belongs to an ordinary user, but for what `take` takes from him, and he does the steps.
void AsOrdinaryUser(const std::function<void()>& take, const std::function<void()>& steps) {
    constexpr int c_user = 65534;
    const std::string folder = paths::Native(paths::InstallationFolder());
    // lchown changes a link itself and not what it points to, which may lie outside the
    // installation.
    ASSERT_EQ(lchown(folder.c_str(), c_user, c_user), 0);
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        ASSERT_EQ(lchown(entry.path().c_str(), c_user, c_user), 0);
    // Comes after the ownership has been given to the user, which would undo it otherwise.
    take();
    std::jthread([&] {  // the plain system calls change this thread only
        // The user comes last: once he is no longer root, the thread may change neither its groups
        // nor its group id. Joining at the end keeps the references of the steps valid.
        ASSERT_EQ(syscall(SYS_setgroups, 0, nullptr), 0);
        ASSERT_EQ(syscall(SYS_setresgid, c_user, c_user, c_user), 0);
        ASSERT_EQ(syscall(SYS_setresuid, c_user, c_user, c_user), 0);
        steps();
    })
        .join();
}

// An immutable file can be neither replaced nor deleted, even by root. The other flags are read
// first and kept. False means that the file system or the rights do not allow it; a file that was
// locked must be unlocked before the temporary folder can be removed.
bool Lock(const std::string& file, bool lock) {
    const int descriptor = open(paths::Native(file).c_str(), O_RDONLY | O_CLOEXEC);
    int flags = 0;
    const bool isDone = ioctl(descriptor, FS_IOC_GETFLAGS, &flags) == 0 &&
                        (flags = lock ? flags | FS_IMMUTABLE_FL : flags & ~FS_IMMUTABLE_FL,
                         ioctl(descriptor, FS_IOC_SETFLAGS, &flags) == 0);
    close(descriptor);
    return isDone;
}

}  // namespace

TEST_F(Update, BringsOnlyWhatChangedAndKeepsTheUsersFiles) {
    // With the unchanged file gone from the release, the download succeeds only if it does not ask
    // for it.
    files::Delete(Stored("same.txt*"));
    EXPECT_THAT(Stored("新PSPPlans/*"), HasSubstr("a#%?.txt.20"));
    EXPECT_LT(files::Size(Stored("bin/Module.so.lzma.*.zip")), 500);
    ASSERT_EQ(Download(), "ok");
    // Lies in the work folder but in no manifest; the comparison of the trees shows that it was
    // not installed.
    files::Write("updatetemp/bin/Smuggled.so", "x");
    ASSERT_TRUE(Install());
    EXPECT_EQ(Installed(), Updated());
    EXPECT_EQ(access(paths::Native("bin/Module.so").c_str(), X_OK), 0);
    EXPECT_FALSE(files::Exists(c_workFolder) || files::Exists(c_backupFolder));
    EXPECT_EQ(Download(), "no list") << "the same version again";
}

// Each round stops the installation one report later, until one gets through to the end. After
// each break the installation must be recoverable to exactly the old tree.
TEST_F(Update, BrokenOffAtAnyReportGoesOnOrBack) {
    for (int moment = 0;; ++moment) {
        ASSERT_EQ(Download(), "ok");
        int reports = 0;
        try {
            Install([&](auto) { reports++ == moment ? throw Killed() : void(); });
        } catch (Killed) {
        }
        // The program and the version stamp must change together, so both comparisons have to give
        // the same answer at any moment.
        EXPECT_EQ(files::Read("bin/Module.so") == "old", InstalledVersion() == "3.1.9.0") << moment;
        if (!files::Exists(c_journal) && Installed() == Updated())
            break;
        // Either the journal is there to go on from, or nothing has been changed yet or everything
        // is already restored.
        EXPECT_TRUE(files::Exists(c_journal) || Installed() == c_old) << moment;
        // Without the downloaded files the next run can only go back, and going back is not
        // reported as done.
        CUpdateHelper::RemoveDir(c_workFolder);
        EXPECT_FALSE(Install());
        ASSERT_EQ(Installed(), c_old) << moment;
    }
}

TEST_F(Update, NeverMixesProgramsWhereFoldersCannotBeExchanged) {
    ASSERT_EQ(Download(), "ok");
    // The filter stays with its thread for good, so the thread is made for this installation
    // alone. The programs must still match the version stamp at each report.
    std::jthread([] {
        RefuseFolderExchange();
        EXPECT_TRUE(
            Install([](auto) { EXPECT_EQ(files::Read("bin/Module.so") == "old", InstalledVersion() == "3.1.9.0"); }));
    }).join();
    EXPECT_EQ(Installed(), Updated());
}

TEST_F(Update, TheNextStartRemovesWhatAnInstallerLeftBehind) {
    ASSERT_EQ(Download(), "ok");
    // A backup without a journal belongs to no installation under way, so the next start may
    // remove it, but has to leave the finished download.
    files::Write("updatebackup/old/same.txt", "same");
    EXPECT_FALSE(ResumeInstallation() || files::Exists(c_backupFolder));
    EXPECT_TRUE(CPatchInstaller::HasWork()) << "the download is still of use";
    // Breaks off when the new version is in place and the journal already gone: the update counts
    // as made and only the tidying is missing, which the next start does.
    EXPECT_THROW(
        Install([](auto) { InstalledVersion() == "3.1.10.0" && !files::Exists(c_journal) ? throw Killed() : void(); }),
        Killed);
    EXPECT_FALSE(ResumeInstallation() || files::Exists(c_backupFolder) || files::Exists(c_workFolder));
}

TEST_F(Update, TheNextRunFinishesAnInstallation) {
    // The packer is given the path with backslashes and a leading one, yet the file must be found
    // in the installation.
    m_param.deletions = {"\\face\\tip.bmp"};
    Pack();
    ASSERT_EQ(Download(), "ok");
    // Here the new version is in place but the journal is still there. As the work folder remains
    // too, the next run goes forward and finishes, deletion included.
    EXPECT_THROW(Install([](auto) { InstalledVersion() == "3.1.10.0" ? throw Killed() : void(); }), Killed);
    ASSERT_TRUE(files::Exists(c_journal));
    EXPECT_TRUE(Install());
    Tree expected = Updated();
    expected.erase("face/tip.bmp");
    EXPECT_EQ(Installed(), expected);
}

TEST_F(Update, AFailureAtTheLastStepRestoresEveryByte) {
    ASSERT_EQ(Download(), "ok");
    int errors = 0;
    EXPECT_FALSE(Install([&](auto status) {
        errors += status == CPatchInstaller::c_error;
        // The installer still needs this manifest at its end, so taking it away makes a late step
        // fail after the files have been exchanged.
        if (status == CPatchInstaller::c_percent)
            files::Delete(c_workManifest);
    }));
    EXPECT_EQ(errors, 1);
    EXPECT_EQ(Installed(), c_old);
    // Asked for separately, because Installed() does not show an empty folder that was left
    // behind.
    EXPECT_FALSE(files::Exists("新 Plans") || files::Exists(c_journal));
}

// The thing at `path` is given to root with `mode`, and the update is then tried as an ordinary
// user. `obstacle` is a part of the expected message; its closing quotation mark pins down where
// the named path ends.
struct ForeignCase {
    const char* path;
    mode_t mode;
    const char* obstacle;     // null: the update is made
    bool isPutAside = false;  // it cannot be deleted with the rest
};
class ForeignThing : public Update, public testing::WithParamInterface<ForeignCase> {};

TEST_P(ForeignThing, IsNamedOrDoesNotMatter) {
    if (getuid() != 0)
        GTEST_SKIP() << "only root can give a file away";
    const ForeignCase& sample = GetParam();
    files::Write(m_source + "/sound/message.wav", "new");
    Pack();
    // Done while still root, so the work folder already holds files when the ordinary user starts;
    // some cases take parts of it from him.
    ASSERT_EQ(Download(), "ok");
    for (const char* file : {"sound/message.wav", "bin/log/a.log", "bin/webcache/a", "updatebackup/next/bin/log/a.log",
                             "updatetemp/sound/message.wav"})
        files::Write(file, "old");
    const std::string path = paths::Native(sample.path);
    const auto take = [&] { ASSERT_TRUE(chown(path.c_str(), 0, 0) == 0 && chmod(path.c_str(), sample.mode) == 0); };
    AsOrdinaryUser(take, [&] {
        CUpdateObj service;
        EXPECT_EQ(List(service), !sample.obstacle);
        // An empty string is found in any text, so for the cases without an obstacle the next line
        // makes the real check.
        EXPECT_THAT(service.GetObstacle().Str(), HasSubstr(sample.obstacle ? sample.obstacle : ""));
        EXPECT_EQ(service.GetObstacle().IsEmpty(), !sample.obstacle);
        // The obstacle is remembered for the version it stopped, so that a later version is tried
        // afresh.
        EXPECT_EQ(IsObstacleKnown("3.1.10.0"), sample.obstacle != nullptr);
        EXPECT_FALSE(IsObstacleKnown("3.1.11.0"));
        if (!sample.obstacle) {
            EXPECT_EQ(Files(service), "ok");
            EXPECT_TRUE(Install());
        }
    });
    EXPECT_EQ(files::Read("sound/message.wav"), sample.obstacle ? "old" : "new");
    EXPECT_EQ(InstalledVersion(), sample.obstacle ? "3.1.9.0" : "3.1.10.0");
    // Where an obstacle stopped the update, no installer ran, and the backup folder written above
    // is still there.
    EXPECT_EQ(files::Exists(c_backupFolder), sample.obstacle != nullptr);

    // Root may do all of it.
    EXPECT_FALSE(IsObstacleKnown("3.1.10.0"));
    // isPutAside counts as 0 or 1 here: what the user could not delete was renamed out of the way,
    // and the start as root afterwards removes it.
    EXPECT_EQ(files::Find("update*.old*").size(), sample.isPutAside);
    EXPECT_FALSE(ResumeInstallation());
    EXPECT_TRUE(files::Find("update*.old*").empty());
}
// Replacing or deleting a file takes rights to its folder, not to the file. So a foreign "sound"
// stops the update, while a foreign file in it does so only when it cannot even be read, as with
// 0600. Logs, the web cache and the updater's own folders are no obstacle; a foreign folder among
// them is put aside.
INSTANTIATE_TEST_SUITE_P(, ForeignThing,
                         testing::Values(ForeignCase{"sound", 0755, "/sound/”"},
                                         ForeignCase{"sound/message.wav", 0644, nullptr},
                                         ForeignCase{"sound/message.wav", 0600, "/sound/message.wav”"},
                                         ForeignCase{"bin/log", 0755, nullptr, true},
                                         ForeignCase{"bin/log", 0700, nullptr, true},
                                         ForeignCase{"bin/webcache/a", 0600, nullptr},
                                         ForeignCase{"updatebackup/next/bin/log", 0755, nullptr, true},
                                         ForeignCase{"updatetemp/sound", 0755, nullptr, true}));

TEST_F(Update, ALockedFileIsNamedAndStays) {
    // The file is the same in both trees, so it has to differ in the release before its lock can
    // matter.
    files::Write(m_source + "/same.txt", "other");
    Pack();
    if (!Lock("same.txt", true))
        GTEST_SKIP() << "no locked files here";
    CUpdateObj service;
    EXPECT_FALSE(List(service));
    EXPECT_THAT(service.GetObstacle().Str(), HasSubstr("/same.txt”"));
    // Otherwise the temporary installation could not be deleted.
    EXPECT_TRUE(Lock("same.txt", false));
}

TEST_F(Update, RightsLostDuringTheInstallationEndInTheOldVersion) {
    if (getuid() != 0)
        GTEST_SKIP() << "only root can give a file away";
    // The rights are lost once before the new sound is in place and once after it. Only in the
    // second case is there something in that folder to restore.
    for (const bool isChanged : {false, true}) {  // before the rights are lost
        files::Write("sound/message.wav", "old");
        files::Write(m_source + "/sound/message.wav", "new");
        Pack();
        const Tree before = Installed();
        const auto take = [] { ASSERT_EQ(chown(paths::Native("sound/message.wav").c_str(), 0, 0), 0); };
        AsOrdinaryUser(take, [&] {
            const std::string folder = paths::Native("sound");
            int errors = 0;
            ASSERT_EQ(Download(), "ok");
            EXPECT_FALSE(Install([&](auto status) {
                errors += status == CPatchInstaller::c_error;
                // Waits for the report at which the sound is in the state this round asks for. The
                // folder is then closed to changes, and the missing manifest makes the
                // installation fail.
                if (isChanged == (files::Read("sound/message.wav") == "new") && status == CPatchInstaller::c_percent) {
                    chmod(folder.c_str(), 0555);
                    files::Delete(c_workManifest);
                }
            }));
            EXPECT_EQ(errors, 1);
            // The journal has to stay as long as one file could not be put back; the next run
            // needs it.
            EXPECT_EQ(files::Exists(c_journal), isChanged);
            EXPECT_EQ(InstalledVersion(), "3.1.9.0") << "what can be restored is";
            chmod(folder.c_str(), 0755);
            // With the rights back, the next run completes the restoration, which still does not
            // count as an installation. In the first round nothing is left to do and Install is
            // not called.
            EXPECT_FALSE(isChanged && Install());
        });
        EXPECT_EQ(Installed(), before);
        EXPECT_FALSE(files::Exists(c_journal));
    }
}

TEST_F(Update, WithoutItsManifestTheInstalledVersionIsPutInPlaceAnew) {
    ASSERT_EQ(Download(), "ok");
    ASSERT_TRUE(Install());
    const std::string manifest = files::Read(c_installedManifest);
    files::Write("same.txt", "damaged");
    // The version is the same and the manifest is there, so the damage alone brings no download.
    // Setting the manifest aside is what demands the files anew.
    EXPECT_EQ(Download(), "no list");
    SetManifestAside();
    ASSERT_EQ(Download(), "ok");
    ASSERT_TRUE(Install());
    EXPECT_EQ(Installed(), Updated());
    EXPECT_EQ(files::Read(c_installedManifest), manifest);

    // This time the download is never installed: the next start puts the old manifest back and
    // throws the download away.
    SetManifestAside();
    ASSERT_EQ(Download(), "ok");
    EXPECT_FALSE(ResumeInstallation());
    EXPECT_EQ(files::Read(c_installedManifest), manifest) << "the demand was never met";
    EXPECT_FALSE(files::Exists(c_workFolder));
}

TEST_F(Update, NobodyIsShutOutByTheUmaskOfWhoUpdates) {
    const auto rights = [](const char* path) {
        struct stat status = {};
        stat(paths::Native(path).c_str(), &status);
        return status.st_mode & 07777;
    };
    // Folders and files that exist keep their rights, even unusual ones. The 0600 of the file that
    // becomes a folder must not pass to that folder.
    chmod(paths::Native("bin").c_str(), 0775);
    chmod(paths::Native("was-a-file").c_str(), 0600);
    chmod(paths::Native("bin/Verstamp.so").c_str(), 0664);
    // Under this mask new folders would get 0750 and new files 0640, shutting out other users. The
    // mask belongs to the whole process, so the two steps below use EXPECT: an ASSERT would leave
    // the test before it is restored.
    const mode_t usual = umask(027);
    EXPECT_EQ(Download(), "ok");
    EXPECT_TRUE(Install());
    umask(usual);
    const std::pair<const char*, mode_t> expected[] = {{"bin", 0775},
                                                       {"bin/Verstamp.so", 0664},
                                                       {"bin/Module.so", 0755},
                                                       {"新 Plans", 0755},
                                                       {"新 Plans/a#%?.txt", 0644},
                                                       {"was-a-file", 0755},
                                                       {c_installedManifest, 0644}};
    for (const auto& [path, mode] : expected)
        EXPECT_EQ(rights(path), mode) << path;
}

TEST_F(Update, AChangedByteIsNeverInstalled) {
    const std::string stored = Stored("was-a-file/inner*");
    // Has the same length as "inner", so the size cannot give it away.
    files::Write(stored, "innex");
    EXPECT_THAT(Download(), HasSubstr("下载文件CRC有效性校验失败："));
    EXPECT_FALSE(CPatchInstaller::HasWork());
    files::Write(stored, "inner");
    files::Delete(Stored("bin/Module*"));  // the first attempt has brought it
    ASSERT_EQ(Download(), "ok");
    // Changed after the download was checked, so the installer has to check the files again
    // itself.
    files::Write("updatetemp/was-a-file/inner", "innex");
    EXPECT_FALSE(Install());
    EXPECT_EQ(Installed(), c_old);
}

TEST_F(Update, RefusesManifestsThatAreUnsignedOrLeadOutside) {
    // A path through this link looks as if it stayed inside the installation but ends outside.
    std::filesystem::create_directory_symlink(m_outside.Folder(), m_installation.Folder() + "/link");
    Rewrite("/update.xml", "Velmora.exe", "Other.exe", false);
    EXPECT_EQ(Download(), "no list");
    for (const char* path : {" path=\"../\"", " path=\"/tmp/\"", " path=\"link/\"", " path=\"updatebackup/\""}) {
        Pack();
        // Signed properly, so it is the path itself that must be refused: upwards, absolute,
        // through a link, or into the updater's own folder. Packing anew brings back the text to
        // be replaced.
        Rewrite("/update.xml", " path=\"bin/\"", path, true);
        EXPECT_EQ(Download(), "no list") << path;
    }
}

TEST_F(Update, ACutLineFailsAndAStalledOneCanBeCancelled) {
    CUpdateObj cut, stalled;
    // Both lists are fetched while the server still behaves, so that the faults hit only the
    // files.
    ASSERT_TRUE(List(cut) && List(stalled));
    Misbehave({.cut = 1});
    EXPECT_THAT(Files(cut), HasSubstr("bin/Module.so"));
    // Assigning the faults as a whole also ends the cut of the step before.
    Misbehave({.silent = true});
    stalled.DownloadFiles(nullptr);
    stalled.DownloadFilesTerminate();
    // Checked without waiting: after the termination has returned, the state must already be set.
    EXPECT_TRUE(stalled.GetUpdateState() & UPDATE_STATE_FILES_LOADED);
    EXPECT_FALSE(stalled.DownloadFilesResult() || CPatchInstaller::HasWork());
}

// Without a manifest even the installed version is offered again, and by force, but an
// installation newer than the release is never taken back. The deleted manifest is not written
// again, so the cases without one have to stay last.
TEST_F(Update, TheCheckSaysWhetherAndTheCallerHow) {
    const struct {
        const char* installed;
        bool hasManifest;
        EUpdateType wanted, result;
    } cases[] = {
        {"3.1.9.0", true, UPDATE_TYPE_ASK, UPDATE_TYPE_ASK},     {"3.1.9.0", true, UPDATE_TYPE_NONE, UPDATE_TYPE_NONE},
        {"3.1.10.0", true, UPDATE_TYPE_FORCE, UPDATE_TYPE_NONE}, {"3.1.9.0", false, UPDATE_TYPE_ASK, UPDATE_TYPE_FORCE},
        {"3.1.10.0", false, UPDATE_TYPE_ASK, UPDATE_TYPE_FORCE}, {"4.0.0.0", false, UPDATE_TYPE_ASK, UPDATE_TYPE_NONE}};
    for (const auto& sample : cases) {
        files::Write("bin/Verstamp.so", Stamp(sample.installed));
        if (!sample.hasManifest)
            files::Delete(c_installedManifest);
        CUpdateObj service;
        Check(service, sample.wanted);
        EXPECT_EQ(service.CheckVersionResult(), sample.result) << sample.installed;
    }
}

TEST_F(Update, TheUpdaterPassesADeadServerAndLearnsTheKind) {
    m_param.updateType = UPDATE_TYPE_SILENT;
    Pack();
    // Nothing is expected to answer on port 1. This server stands first, so merely falling back on
    // the front of the list would fail.
    CUpdateObj::SaveServerConfig({{"127.0.0.1", 1}, {Address(), 80}});
    CUpdateObj service;
    service.LoadServerConfig();
    service.TakeTypeFromServer();
    service.CheckVersionImpl(0);
    EXPECT_EQ(service.CheckVersionResult(), UPDATE_TYPE_SILENT);
    // No window is worked here: a silent update must be agreed to without asking.
    EXPECT_TRUE(service.AskUserUpdate(nullptr, 0));
}

TEST_F(Update, TakesAServerListOnlyWhenSigned) {
    for (const bool sign : {false, true}) {
        // The flag of the round before already has the server in it, and its "/>" would no longer
        // close the outer element.
        files::Delete(m_release + "/update_flag.xml");
        Pack();
        Rewrite("/update_flag.xml", "/>", "><server address=\"next\" port=\"81\"/></last_version>", sign);
        CUpdateObj service;
        Check(service, UPDATE_TYPE_ASK);
        CEncryptXMLDoc saved;
        ASSERT_TRUE(saved.LoadFromFile(c_serverList, 1));
        // The saved list names the new server exactly when the signature covers the changed flag.
        EXPECT_EQ(saved.Text().find("next") != std::string::npos, sign);
    }
}

TEST_F(Update, GoesThroughProxiesWithPasswordAndFollowsARedirect) {
    for (const int type : {0, 1, 2}) {
        // The password is tried in the clear, sealed, and wrong.
        for (const std::string& password : {"p:w"s, SealSecret("p:w").Str(), "wrong"s}) {
            CString settings;
            settings.Format(R"(<r><Proxy enable="1"><addr type="%d" IP="127.0.0.1" port="%d" username="me")"
                            R"( userpwd="%s"/></Proxy></r>)",
                            type, m_proxy.Port(), password.c_str());
            files::Write(c_proxyFile, settings.Str());
            CUpdateObj service;
            Check(service, UPDATE_TYPE_ASK);
            EXPECT_EQ(service.GetServerVersion(), password == "wrong" && type != 0 ? "" : "7.0.0.0") << type;
        }
    }
}

TEST_F(Update, SealsAnFtpPasswordThatLiesInTheClear) {
    files::Write(c_serverList, R"(<root><ftp address="a" port="21" username="me" password="p:w"/></root>)");
    // The first start finds the password in the clear and seals it; the second has to open what
    // the first one wrote.
    for (int start = 0; start < 2; ++start) {
        CUpdateObj service;
        service.LoadFTPServerConfig();
        CString address, port, user, password;
        service.GetFTPServerConfig(address, port, user, password);
        EXPECT_EQ(password, "p:w");
        CEncryptXMLDoc saved;
        ASSERT_TRUE(saved.LoadFromFile(c_serverList, 1));
        EXPECT_THAT(saved.Text(), testing::Not(HasSubstr("p:w")));
    }
}

TEST_F(Update, SurvivesAFlagFileThatIsNestedWithoutEnd) {
    std::string flag = "<last_version version=\"7.0.0.0\">";
    // A parser that recursed into each level would exhaust the stack and end the process; here the
    // flag is refused and the check finds nothing.
    for (int level = 0; level < 500000; ++level)
        flag += "<a>";
    files::Write(m_release + "/update_flag.xml", flag);
    CUpdateObj service;
    Check(service, UPDATE_TYPE_ASK);
    EXPECT_EQ(service.CheckVersionResult(), UPDATE_TYPE_NONE);
}

TEST_F(Update, AConfigurationBringsNoPrograms) {
    m_param.releaseDir = m_release + "/config_update";
    const std::string manifest = m_param.releaseDir.Str() + "/config_update.xml";
    // The first release contains programs and is refused as a whole, so nothing is brought. The
    // second leaves them out, and since same.txt is unchanged, the odd name and the empty file
    // make 2.
    for (const int expected : {0, 2}) {
        Pack();
        files::Move(m_param.releaseDir.Str() + "/update.xml", manifest);
        // The manifest has a new name, under which it needs a signature of its own.
        SignFile(manifest, m_key);
        CUpdateObj service;
        Check(service, UPDATE_TYPE_NONE);
        service.UpdateConfig();
        ASSERT_TRUE(hand::WaitUntil([&] { return service.IsUpdateConfigFinished(); }, c_patience));
        EXPECT_EQ(service.GetUpdateConfigCount(), expected);
        // Spelled with backslashes and in another case on purpose: the filter must still match
        // bin/Module.so.
        m_param.filters = {"\\Bin\\MODULE.so", "bin/Verstamp.so", "was-a-file/inner"};
    }
    EXPECT_EQ(files::Read("新 Plans/a#%?.txt"), "odd");
}

TEST_F(Update, RunsOnlyListedScriptsAndLeavesAnOldLayout) {
    files::Write(m_source + "/run", "#!/bin/sh\necho -n listed >> ran\n");
    // Exists in the installation and is named as a script below, but the release does not bring
    // it, so it must not run.
    files::Write("foreign", "#!/bin/sh\necho -n foreign >> ran\n");
    chmod((m_source + "/run").c_str(), 0755);
    chmod(paths::Native("foreign").c_str(), 0755);
    files::Write(m_source + "/face/new.bmp", "new");
    files::Write("config/QxSystem.xml", "<old/>");
    m_param.scripts = {"foreign", "run"};
    Pack();
    ASSERT_EQ(Download(), "ok");
    ASSERT_TRUE(Install());
    // The scripts append to the file, so this also shows that the listed one ran exactly once.
    EXPECT_EQ(files::Read("ran"), "listed");
    EXPECT_EQ(files::Read("system/lmrconfig/KZRSystem.xml"), "<old/>");
    // When the release brings a "face" folder, the old picture does not stay beside the new one.
    EXPECT_EQ(Installed("face/"), (Tree{{"face/new.bmp", "new"}}));
    EXPECT_FALSE(files::Exists("config"));
}

TEST_F(Update, TheQuestionShowsWhatIsNewAndIgnoresEnterAndEscape) {
    // The first section is of the installed version and must not be shown; the second must be,
    // although its number lacks a dot.
    files::Write(m_release + "/update_log.txt", "$$版本号码3.1.9.0\r\nold\r\n$$版本号码31.10.0\r\nnew\r\n");
    for (const EUpdateType type : {UPDATE_TYPE_ASK, UPDATE_TYPE_FORCE}) {
        CUpdateObj service;
        service.Init();  // the client hears later of its server
        service.SetUpdateText("3.1.10.0", "announced");
        Check(service, type);
        service.LoadLog();
        Await(service, UPDATE_STATE_LOG_LOADED);
        // The first round agrees in simplified Chinese, the second declines a forced update in
        // traditional Chinese, so both buttons and both languages are seen.
        const bool agrees = type == UPDATE_TYPE_ASK;
        text::SetTraditionalLanguage(!agrees);
        // Plays the user while AskUserUpdate, called below, waits for an answer.
        hand::Meanwhile([agrees] {
            const HWND button = hand::WaitForText(agrees ? "立即升级" : "否", c_patience);
            const std::string news = agrees ? "更新内容：\r\n" : "更新內容：\r\n";
            char log[100] = "", versions[200] = "";
            GetDlgItemText(GetParent(button), CAskUserDlg::c_logId, log, sizeof log);
            GetDlgItemText(GetParent(button), CAskUserDlg::c_versionsId, versions, sizeof versions);
            EXPECT_EQ(log, news + "announced\r\n" + news + "new\r\n\r\n");
            EXPECT_THAT(versions, HasSubstr(agrees ? "即将升级至3" : "必須進行升級。當前版本:3"));
            // Neither key may close the window, or the click would find no button and the answer
            // could be wrong.
            hand::Key(VK_ESCAPE);
            hand::Key(VK_RETURN);
            hand::Click(button);
        });
        EXPECT_EQ(service.AskUserUpdate(nullptr, 0), agrees);
        hand::Settle();
    }
    // The language is shared by the whole process, so the tests that follow need it back.
    text::SetTraditionalLanguage(false);
}

TEST_F(Update, AReleaseBringsNobodysSettings) {
    // Of these four only Server.xml belongs to a release; the other names are files that users'
    // own settings go into.
    for (const char* name : {"ServerUser.xml", "formula.xml", "ColorFont/KZRColorUser.xml", "Server.xml"})
        files::Write(m_source + "/system/lmrconfig/" + name, "<root/>");
    for (const char* name : {"/User/a.xml", "/bin/log/a.log", "/bin/webcache/Cookies",
                             "/system/lmrsetting/UnsentGroups.json", "/system/lmrsetting/guide.ini"})
        files::Write(m_source + name, "mine");
    ASSERT_EQ(Pack().message, "成功");
    EXPECT_TRUE(files::Find(m_release + "/system/lmrsetting/*").empty());
    EXPECT_TRUE(files::Find(m_release + "/User/*").empty());
    EXPECT_TRUE(files::Find(m_release + "/bin/log/*").empty());
    EXPECT_TRUE(files::Find(m_release + "/bin/webcache/*").empty());
    const std::vector<files::Entry> published = files::Find(m_release + "/system/lmrconfig/*");
    // Exactly one file may be published here, which rules out the three others without naming
    // them.
    ASSERT_EQ(published.size(), 1u);
    EXPECT_THAT(published[0].name, HasSubstr("Server.xml.20"));
}

TEST_F(Update, ThePackerNamesWhatIsWrong) {
    // Too few parts, a part that is no number, and a negative one: a version needs four plain
    // numbers.
    for (const char* version : {"3.1.2", "3.1.2.x", "3.1.2.-1"}) {
        m_param.version = version;
        EXPECT_THAT(Pack().message.Str(), HasSubstr("版本号必须为"));
    }
    // Well formed, but the program in the source folder is stamped 3.1.10.0.
    m_param.version = "3.1.11.0";
    EXPECT_EQ(Pack().message, "版本号与源目录中程序的版本不一致。");
    // The same folder spelled differently must still be recognised. The version is wrong too at
    // this point, so the message also shows that the folders are checked first.
    m_param.releaseDir = m_source + "/.";
    EXPECT_EQ(Pack().message, "源目录必须发布目录不同。");
}

TEST(SilentTime, LeavesForbiddenTimesAlsoIntoTheNextDay) {
    CEncryptXMLDoc flag;
    flag.LoadFromBytes(R"(<f><forbidden_time start="9:30" end="10:30"/></f>)");
    const auto moved = [&](int hour) {
        return CUpdateObj::SilentTime(*flag.RootElement(), CTime(2024, 6, 20, hour, 50, 7), 20);
    };
    // 9:50 and 20 minutes is 10:10, within the window, so the time becomes its end and 20 minutes
    // more; the 7 seconds remain.
    EXPECT_EQ(moved(9), CTime(2024, 6, 20, 10, 50, 7));
    EXPECT_EQ(moved(23), CTime(2024, 6, 21, 0, 10, 7));
}

TEST(UpdateAddress, ItsOwnPortAndSchemeWin) {
    // A bare host gets the scheme and the given port, and the space is escaped. In the cases
    // below, a port of 80 adds nothing to an https address, a port within the address wins over
    // 81, and its closing slash is not doubled.
    EXPECT_EQ(CConnection::UrlOf({"host/up", 81}, "/a b"), "http://host:81/up/a%20b");
    EXPECT_EQ(CConnection::UrlOf({"https://host", 80}, "/a"), "https://host/a");
    EXPECT_EQ(CConnection::UrlOf({"http://host:9/", 81}, "/a"), "http://host:9/a");
}
