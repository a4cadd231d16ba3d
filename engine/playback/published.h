/*
 * Shares a trivially copyable value by a sequence lock: store makes the version odd, writes the
 * value as atomic words and makes the version even again, and load copies the words until it finds
 * the same even version before and after. Only one thread may store, since two would mix up the
 * version.
 */
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <cstring>
#include <type_traits>

namespace engine {

/// The latest value of one thread, which never waits for its readers. They always get a whole one.
template <class T>
class Published {
  static_assert(std::is_trivially_copyable_v<T>);
  using Words = std::array<uint64_t, (sizeof(T) + 7) / 8>;

 public:
  Published() { store({}); }

  void store(const T& value) {
    Words words = {};
    std::memcpy(words.data(), &value, sizeof(T));
    const uint32_t version = version_.load(std::memory_order_relaxed);
    version_.store(version + 1, std::memory_order_relaxed);
    // Pairs with the acquire fence in load: a reader that got a new word also sees the odd
    // version, or a later one, and tries again.
    std::atomic_thread_fence(std::memory_order_release);
    for (size_t i = 0; i < words.size(); ++i) words_[i].store(words[i], std::memory_order_relaxed);
    version_.store(version + 2, std::memory_order_release);
  }

  T load() const {
    Words words;
    uint32_t version;
    do {
      version = version_.load(std::memory_order_acquire);
      for (size_t i = 0; i < words.size(); ++i) words[i] = words_[i].load(std::memory_order_relaxed);
      std::atomic_thread_fence(std::memory_order_acquire);
    } while (version % 2 != 0 || version != version_.load(std::memory_order_relaxed));
    T value;
    std::memcpy(&value, words.data(), sizeof(T));
    return value;
  }

 private:
  std::atomic<uint32_t> version_ = 0;
  std::array<std::atomic<uint64_t>, std::tuple_size_v<Words>> words_ = {};
};

}  // namespace engine
