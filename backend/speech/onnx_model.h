#pragma once

#include <QString>
#include <memory>
#include <span>
#include <vector>

/// A trained network, which the ONNX Runtime runs. Any number of threads may run it at once. All of this
/// throws std::runtime_error.
class OnnxModel {
 public:
  /// What goes into a network and comes out of it.
  using Tensor = std::shared_ptr<void>;
  using Shape = std::vector<qint64>;

  /// The values must outlive the tensor.
  static Tensor tensorOf(std::span<float> values, const Shape& shape);
  static Tensor tensorOf(std::span<qint64> values, const Shape& shape);
  static Tensor tensorOf(std::span<bool> values, const Shape& shape);
  /// Of a tensor of these.
  static std::span<const float> floatsOf(const Tensor& tensor);

  /// `runtime` is the library's file. The first one that is loaded serves all.
  OnnxModel(const QString& runtime, const QString& file);

  std::vector<Tensor> run(const std::vector<const char*>& inputs, const std::vector<Tensor>& values,
                          const std::vector<const char*>& outputs) const;

 private:
  std::shared_ptr<void> session_;
};
