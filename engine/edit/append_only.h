#pragma once

#include <array>
#include <atomic>
#include <bit>
#include <cstdint>
#include <memory>
#include <utility>

namespace engine {

/// A list that only grows and never moves its items. One thread adds; others read every item whose index
/// reached them through something that this thread published afterwards.
template <class T>
class AppendOnly {
 public:
  uint32_t size() const { return size_; }
  const T& operator[](uint32_t index) const { return *place(index); }

  /// For changes before anybody else can read the item.
  T& at(uint32_t index) { return *place(index); }

  uint32_t add(T value) {
    const uint32_t index = size_;
    auto& page = pages_[pageOf(index)];
    if (!page) page = std::make_unique<T[]>(size_t(kFirstPage) << pageOf(index));
    *place(index) = std::move(value);
    ++size_;
    return index;
  }

 private:
  // Each page is twice as long as the one before.
  static constexpr uint32_t kFirstPage = 1024;
  static int pageOf(uint32_t index) { return std::bit_width(index / kFirstPage + 1) - 1; }
  T* place(uint32_t index) const {
    const int page = pageOf(index);
    return &pages_[size_t(page)][index - kFirstPage * ((1u << page) - 1)];
  }

  std::array<std::unique_ptr<T[]>, 22> pages_;
  std::atomic<uint32_t> size_ = 0;
};

}  // namespace engine
