#pragma once

#include <complex>
#include <vector>

struct AVTXContext;

namespace engine::listening {

/// From a sound to its frequencies, or back: the latter gives `size` times the sound.
class Transform {
 public:
  using Complex = std::complex<float>;

  Transform(int size, bool isInverse);
  Transform(const Transform&) = delete;
  ~Transform();

  /// From `in` to `out`.
  void run() { function_(context_, out.data(), in.data(), sizeof(Complex)); }

 private:
  /// The transform's vector instructions need aligned buffers.
  template <class Value>
  struct Aligned {
    using value_type = Value;
    Value* allocate(size_t count) {
      return (Value*)operator new(count * sizeof(Value), std::align_val_t(64));
    }
    void deallocate(Value* values, size_t) { operator delete(values, std::align_val_t(64)); }
  };
  AVTXContext* context_ = nullptr;
  void (*function_)(AVTXContext*, void*, void*, ptrdiff_t) = nullptr;

 public:
  std::vector<Complex, Aligned<Complex>> in, out;
};

}  // namespace engine::listening
