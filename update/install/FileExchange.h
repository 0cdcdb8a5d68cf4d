#pragma once

#include <functional>
#include <string>
#include <vector>

// Replaces files of the installation by those of the work folder, so that it can be repeated or undone whenever it is
// broken off. Old and new files are linked, not copied, and each takes its place by a rename. The programs' folder
// changes as a whole: old and new libraries could not even start the installer.
namespace update::exchange {

struct Failure {
    std::string path;
    int error = 0;  // errno; 0: none
    explicit operator bool() const { return error != 0; }
};
using Done = std::function<void(size_t count)>;

// What this user must be able to change for these paths and cannot, as a whole path; empty: nothing.
std::string FindObstacle(const std::vector<std::string>& paths);
// Keeps the old state of these paths and writes the journal. With a journal it is kept already.
Failure Begin(const std::vector<std::string>& paths);
Failure Put(const std::vector<std::string>& paths, const Done& done);
Failure PutOne(const std::string& source, const std::string& target);
// Back to the state before Begin, as far as that is possible. The journal stays when something is not.
Failure Undo(const std::function<void(int percentLeft)>& progress);
void Commit();

}  // namespace update::exchange
