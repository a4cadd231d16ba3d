#include "core/files/file_clone.h"

#include <filesystem>

#include "core/files/files.h"
#include "core/waiting/worker.h"

#ifdef Q_OS_LINUX
#include <fcntl.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <unistd.h>
#endif

namespace {

namespace fs = std::filesystem;

/// Some file systems let two files share their content until one of them changes.
bool shareBlocks([[maybe_unused]] const fs::path& source, [[maybe_unused]] const fs::path& copy) {
#ifdef Q_OS_LINUX
  const int from = open(source.c_str(), O_RDONLY | O_CLOEXEC);
  const int to = open(copy.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  const bool shared = from >= 0 && to >= 0 && ioctl(to, FICLONE, from) == 0;
  for (const int file : {from, to})
    if (file >= 0) close(file);
  return shared;
#else
  return false;
#endif
}

void copyWhole(const fs::path& source, const fs::path& destination) {
  fs::path unfinished = destination;
  unfinished += ".part";  // So named, it is cleared away if the program ends here.
  try {
    if (!shareBlocks(source, unfinished))
      fs::copy_file(source, unfinished, fs::copy_options::overwrite_existing);
    fs::rename(unfinished, destination);
  } catch (const fs::filesystem_error& error) {
    std::error_code ignored;
    fs::remove(unfinished, ignored);
    throw FileError("a file couldn't be copied: " + error.code().message());
  }
}

}  // namespace

Task<> cloneOrCopyFile(QString source, QString destination) {
  co_await onWorker(
      [source = fs::path(source.toStdU16String()), destination = fs::path(destination.toStdU16String())] {
        copyWhole(source, destination);
      });
}
