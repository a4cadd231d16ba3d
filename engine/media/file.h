#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

/// The path that a UTF-8 text from the application names, and back.
std::filesystem::path pathOf(std::string_view utf8);
std::string textOf(const std::filesystem::path& path);

/// An open file, read and written at given places, so that several threads can share it. Failures throw
/// EngineError.
class File {
 public:
  static File open(const std::filesystem::path& path);
  static File create(const std::filesystem::path& path);
  /// To go on with what it holds. Makes it when there is none.
  static File goOn(const std::filesystem::path& path);
  /// A new file that nobody finds, and that is gone when it is closed, however the process ends.
  static File nameless(const std::filesystem::path& folder);

  File() = default;
  File(File&& other) noexcept;
  File& operator=(File&& other) noexcept;
  ~File();

  uint64_t size() const;

  /// Reads up to `count` bytes; fewer only at the end of the file.
  size_t read(void* target, size_t count, uint64_t offset) const;
  void write(const void* source, size_t count, uint64_t offset);
  void resize(uint64_t size);

  /// Asks the system to begin putting what was written on the disk, so that a later flush() is short.
  void startWriteBack();
  /// Returns once everything written is on the disk.
  void flush();

 private:
  explicit File(intptr_t handle) : handle_(handle) {}
  void close();

  intptr_t handle_ = -1;
};

/// Gives a file the name of another, which goes. The new name survives a power cut.
void renameOver(const std::filesystem::path& from, const std::filesystem::path& to);

/// A file in the making: written beside its target, and in the target's place only after commit(). One that
/// is abandoned leaves nothing behind.
class PendingFile {
 public:
  explicit PendingFile(std::filesystem::path target);
  ~PendingFile();
  PendingFile(const PendingFile&) = delete;
  PendingFile& operator=(const PendingFile&) = delete;

  File& file() { return file_; }

  /// Flushes the content, then renames it over the target.
  void commit();

 private:
  std::filesystem::path target_;
  std::filesystem::path path_;
  File file_;
  bool committed_ = false;
};

/// Writes `content` as the whole new content of `path`, or changes nothing.
void replaceFile(const std::filesystem::path& path, std::string_view content);
std::string readFile(const std::filesystem::path& path);

}  // namespace engine
