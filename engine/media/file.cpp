#include "engine/media/file.h"

#include <atomic>
#include <system_error>
#include <utility>

#include "bridge/wire/engine_failures.h"
#include "engine/media/engine_error.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#endif

namespace engine {

std::filesystem::path pathOf(std::string_view utf8) {
  return std::filesystem::path(std::u8string(utf8.begin(), utf8.end()));
}

std::string textOf(const std::filesystem::path& path) {
  const std::u8string text = path.u8string();
  return std::string(text.begin(), text.end());
}

#ifdef _WIN32

namespace {

[[noreturn]] void fail(const char* what) {
  const DWORD error = GetLastError();
  const std::string message = std::string(what) + ": " + std::system_category().message(int(error));
  if (error == ERROR_DISK_FULL || error == ERROR_HANDLE_DISK_FULL) throw DiskFullError(what);
  throw EngineError(message);
}

HANDLE handleOf(intptr_t handle) { return reinterpret_cast<HANDLE>(handle); }

OVERLAPPED placeOf(uint64_t offset) {
  OVERLAPPED place = {};
  place.Offset = DWORD(offset);
  place.OffsetHigh = DWORD(offset >> 32);
  return place;
}

constexpr DWORD kShareAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

}  // namespace

File File::open(const std::filesystem::path& path) {
  const HANDLE handle = CreateFileW(path.c_str(), GENERIC_READ, kShareAll, nullptr, OPEN_EXISTING,
                                    FILE_ATTRIBUTE_NORMAL, nullptr);
  if (handle == INVALID_HANDLE_VALUE) fail("Failed to open the file");
  return File(reinterpret_cast<intptr_t>(handle));
}

static intptr_t openToWrite(const std::filesystem::path& path, DWORD creation) {
  const HANDLE handle = CreateFileW(path.c_str(), GENERIC_READ | GENERIC_WRITE, kShareAll, nullptr, creation,
                                    FILE_ATTRIBUTE_NORMAL, nullptr);
  if (handle == INVALID_HANDLE_VALUE) fail(kUnwritable);
  return reinterpret_cast<intptr_t>(handle);
}

File File::create(const std::filesystem::path& path) { return File(openToWrite(path, CREATE_ALWAYS)); }
File File::goOn(const std::filesystem::path& path) { return File(openToWrite(path, OPEN_ALWAYS)); }

void File::close() {
  if (handle_ != -1) CloseHandle(handleOf(handle_));
}

uint64_t File::size() const {
  LARGE_INTEGER size;
  if (!GetFileSizeEx(handleOf(handle_), &size)) fail("The file can't be read");
  return uint64_t(size.QuadPart);
}

size_t File::read(void* target, size_t count, uint64_t offset) const {
  size_t done = 0;
  while (done < count) {
    OVERLAPPED place = placeOf(offset + done);
    DWORD got = 0;
    const DWORD wanted = DWORD(std::min<size_t>(count - done, 1u << 30));
    if (!ReadFile(handleOf(handle_), static_cast<char*>(target) + done, wanted, &got, &place)) {
      if (GetLastError() == ERROR_HANDLE_EOF) break;
      fail("The file can't be read");
    }
    if (got == 0) break;
    done += got;
  }
  return done;
}

void File::write(const void* source, size_t count, uint64_t offset) {
  size_t done = 0;
  while (done < count) {
    OVERLAPPED place = placeOf(offset + done);
    DWORD written = 0;
    const DWORD wanted = DWORD(std::min<size_t>(count - done, 1u << 30));
    if (!WriteFile(handleOf(handle_), static_cast<const char*>(source) + done, wanted, &written, &place)) {
      fail(kUnwritable);
    }
    done += written;
  }
}

void File::resize(uint64_t size) {
  FILE_END_OF_FILE_INFO end;
  end.EndOfFile.QuadPart = LONGLONG(size);
  if (!SetFileInformationByHandle(handleOf(handle_), FileEndOfFileInfo, &end, sizeof end)) {
    fail(kUnwritable);
  }
}

void File::startWriteBack() {}

void File::flush() {
  if (!FlushFileBuffers(handleOf(handle_))) fail(kUnwritable);
}

void renameOver(const std::filesystem::path& from, const std::filesystem::path& to) {
  if (!MoveFileExW(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH)) {
    fail(kUnwritable);
  }
}

#else

namespace {

[[noreturn]] void fail(const char* what) {
  const int error = errno;
  const std::string message = std::string(what) + ": " + std::strerror(error);
  if (error == ENOSPC || error == EDQUOT || error == EFBIG) throw DiskFullError(what);
  throw EngineError(message);
}

}  // namespace

File File::open(const std::filesystem::path& path) {
  const int handle = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (handle < 0) fail("Failed to open the file");
  return File(handle);
}

static int openToWrite(const std::filesystem::path& path, int flags) {
  const int handle = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | flags, 0644);
  if (handle < 0) fail(kUnwritable);
  return handle;
}

File File::create(const std::filesystem::path& path) { return File(openToWrite(path, O_TRUNC)); }
File File::goOn(const std::filesystem::path& path) { return File(openToWrite(path, 0)); }

void File::close() {
  if (handle_ != -1) ::close(int(handle_));
}

uint64_t File::size() const {
  struct stat status;
  if (fstat(int(handle_), &status) != 0) fail("The file can't be read");
  return uint64_t(status.st_size);
}

size_t File::read(void* target, size_t count, uint64_t offset) const {
  size_t done = 0;
  while (done < count) {
    const ssize_t got =
        pread(int(handle_), static_cast<char*>(target) + done, count - done, off_t(offset + done));
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) fail("The file can't be read");
    if (got == 0) break;
    done += size_t(got);
  }
  return done;
}

void File::write(const void* source, size_t count, uint64_t offset) {
  size_t done = 0;
  while (done < count) {
    const ssize_t written =
        pwrite(int(handle_), static_cast<const char*>(source) + done, count - done, off_t(offset + done));
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) fail(kUnwritable);
    done += size_t(written);
  }
}

void File::resize(uint64_t size) {
  if (ftruncate(int(handle_), off_t(size)) != 0) fail(kUnwritable);
}

void File::startWriteBack() {
#ifdef __linux__
  sync_file_range(int(handle_), 0, 0, SYNC_FILE_RANGE_WRITE);
#endif
}

void File::flush() {
  if (fsync(int(handle_)) != 0) fail(kUnwritable);
}

void renameOver(const std::filesystem::path& from, const std::filesystem::path& to) {
  if (::rename(from.c_str(), to.c_str()) != 0) fail(kUnwritable);
  // The new name itself must survive a power cut too.
  const int folder = ::open(to.has_parent_path() ? to.parent_path().c_str() : ".", O_RDONLY | O_CLOEXEC);
  if (folder < 0) return;
  fsync(folder);
  ::close(folder);
}

#endif

File::File(File&& other) noexcept : handle_(std::exchange(other.handle_, -1)) {}

File& File::operator=(File&& other) noexcept {
  std::swap(handle_, other.handle_);
  return *this;
}

File::~File() { close(); }

static std::filesystem::path pathBeside(const std::filesystem::path& target) {
  static std::atomic<unsigned> count = 0;
#ifdef _WIN32
  const auto process = GetCurrentProcessId();
#else
  const auto process = getpid();
#endif
  std::filesystem::path beside = target;
  // The application clears away such files of other processes.
  beside += ".part-" + std::to_string(process) + "-" + std::to_string(++count);
  return beside;
}

File File::nameless(const std::filesystem::path& folder) {
  std::filesystem::create_directories(folder);
  const std::filesystem::path path = pathBeside(folder / "sound");
  File file = create(path);
  std::filesystem::remove(path);
  return file;
}

PendingFile::PendingFile(std::filesystem::path target)
    : target_(std::move(target)), path_(pathBeside(target_)), file_(File::create(path_)) {}

PendingFile::~PendingFile() {
  if (committed_) return;
  file_ = File();
  std::error_code ignored;
  std::filesystem::remove(path_, ignored);
}

void PendingFile::commit() {
  file_.flush();
  file_ = File();  // Windows renames no open file.
  renameOver(path_, target_);
  committed_ = true;
}

void replaceFile(const std::filesystem::path& path, std::string_view content) {
  PendingFile pending(path);
  pending.file().write(content.data(), content.size(), 0);
  pending.commit();
}

std::string readFile(const std::filesystem::path& path) {
  const File file = File::open(path);
  std::string content(file.size(), '\0');
  content.resize(file.read(content.data(), content.size(), 0));
  return content;
}

}  // namespace engine
