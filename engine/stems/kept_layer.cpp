#include "engine/stems/kept_layer.h"

#include <QByteArray>
#include <algorithm>
#include <cstring>
#include <span>

#include "engine/media/wav.h"

namespace engine {

namespace {

constexpr size_t kBlock = 1024 * kWorkingChannels;  ///< samples that are kept, or left out, together
constexpr uint32_t kSampleBytes = kWorkingFrameBytes / kWorkingChannels;

/// `version` is another one when the same sound gives another layer.
struct FileHead {
  char name[8] = {'O', 'R', 'V', 'O', 'L', 'A', 'Y', 'R'};
  uint64_t version = 1;
  uint64_t frames = 0;

  bool operator==(const FileHead&) const = default;
};
struct WindowHead {
  uint32_t window = 0;
  uint32_t bytes = 0;
};

/// The blocks that hold something, each behind its number. The last number is that of none.
QByteArray packed(const std::vector<float>& samples) {
  QByteArray bytes;
  uint8_t block[kBlock * kSampleBytes + 2];
  const auto append = [&](const void* data, size_t size) {
    bytes.append(static_cast<const char*>(data), qsizetype(size));
  };
  uint32_t number = 0;
  for (size_t at = 0; at < samples.size(); at += kBlock, ++number) {
    const std::span values(&samples[at], std::min(kBlock, samples.size() - at));
    if (std::ranges::all_of(values, [](float sample) { return sample == 0; })) continue;
    packSamples(values.data(), values.size(), kSampleBytes, block);
    append(&number, sizeof number);
    append(block, values.size() * kSampleBytes);
  }
  append(&number, sizeof number);
  return qCompress(bytes, 1);
}

/// None for what packed() hasn't made.
std::optional<std::vector<float>> unpacked(const QByteArray& compressed, size_t count) {
  // The first four bytes tell how long it gets: a damaged one must not ask for gigabytes.
  const size_t blocks = (count + kBlock - 1) / kBlock;
  uint32_t length = 0;
  for (int i = 0; i < 4 && i < compressed.size(); ++i) length = length << 8 | uint8_t(compressed[i]);
  if (length > count * kSampleBytes + (blocks + 1) * sizeof(uint32_t)) return std::nullopt;
  QByteArray bytes = qUncompress(compressed);
  const auto end = size_t(bytes.size());
  bytes.append(char(0));  // Four bytes are read for every three.
  std::vector<float> samples(count);
  size_t at = 0;
  while (end - at >= sizeof(uint32_t)) {
    uint32_t number = 0;
    std::memcpy(&number, bytes.constData() + at, sizeof number);
    at += sizeof number;
    if (number == blocks && at == end) return samples;
    const size_t size = number < blocks ? std::min(kBlock, count - number * kBlock) : 0;
    if (size == 0 || end - at < size * kSampleBytes) break;
    unpackSamples(reinterpret_cast<const uint8_t*>(bytes.constData()) + at, size, &samples[number * kBlock]);
    at += size * kSampleBytes;
  }
  return std::nullopt;
}

}  // namespace

KeptLayer::KeptLayer(std::filesystem::path path, uint64_t frames) : path_(std::move(path)), frames_(frames) {
  if (path_.empty() || !std::filesystem::exists(path_)) return;
  try {
    open();
  } catch (const std::exception&) {  // Then nothing is kept.
  }
}

void KeptLayer::open() {
  file_ = File::goOn(path_);
  FileHead found;
  const FileHead head = {.frames = frames_};
  end_ = sizeof head;
  if (file_->read(&found, sizeof found, 0) != sizeof found || found != head) {
    file_->resize(0);
    file_->write(&head, sizeof head, 0);
    return;
  }
  const uint64_t size = file_->size();
  WindowHead next;
  while (file_->read(&next, sizeof next, end_) == sizeof next && next.bytes > 0 &&
         next.bytes <= size - end_ - sizeof next) {
    places_[next.window] = {end_ + sizeof next, next.bytes};
    end_ += sizeof next + next.bytes;
  }
}

std::optional<std::vector<float>> KeptLayer::read(size_t window) const {
  const auto place = places_.find(window);
  if (place == places_.end()) return std::nullopt;
  QByteArray bytes(qsizetype(place->second.bytes), 0);
  file_->read(bytes.data(), size_t(bytes.size()), place->second.offset);
  const uint64_t frames = std::min(LayerFile::kWindow, frames_ - window * LayerFile::kWindow);
  return unpacked(bytes, size_t(frames) * kWorkingChannels);
}

void KeptLayer::keep(size_t window, const std::vector<float>& samples) {
  if (path_.empty()) return;
  try {
    if (!file_) open();
    const QByteArray bytes = packed(samples);
    const WindowHead head = {uint32_t(window), uint32_t(bytes.size())};
    // A window that wasn't written to its end has no head.
    file_->write(bytes.constData(), size_t(bytes.size()), end_ + sizeof head);
    file_->write(&head, sizeof head, end_);
    places_[window] = {end_ + sizeof head, head.bytes};
    end_ += sizeof head + head.bytes;
  } catch (const std::exception&) {  // It is rendered again next time.
  }
}

}  // namespace engine
