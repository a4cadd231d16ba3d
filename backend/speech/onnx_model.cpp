#include "backend/speech/onnx_model.h"

#include <QFile>
#include <QLibrary>
#include <stdexcept>

namespace {

/// The library ships no header, and one function that gives a table of all others. A later version only adds
/// to its end; these are their places.
enum Function {
  ErrorMessage = 2,
  NewEnvironment = 3,
  NewSession = 8,
  Run = 9,
  NewOptions = 10,
  SetThreads = 24,
  NewTensor = 49,
  TensorData = 51,
  ElementCount = 64,
  TensorShape = 65,
  NewMemoryInfo = 69,
  FreeStatus = 93,
  FreeSession = 95,
  FreeTensor = 96,
  FreeShape = 99,
  FreeOptions = 100,
  Configure = 130
};
enum ElementType { Float = 1, Int64 = 7, Bool = 9 };
constexpr char kVersions[] = "1.";    // All of them have this table,
constexpr quint32 kLeastVersion = 6;  // and since 1.6 it reaches to the last of these functions.

void* const* functions = nullptr;

void load(const QString& file) {
  static const bool isLoaded [[maybe_unused]] = [&] {
    struct Base {
      void* const* (*table)(quint32 version);
      const char* (*version)();
    };
    QLibrary library(file);
    const auto base = reinterpret_cast<const Base* (*)()>(library.resolve("OrtGetApiBase"));
    if (!base) throw std::runtime_error(library.errorString().toStdString());
    const std::string version = base()->version();
    if (!version.starts_with(kVersions)) throw std::runtime_error("ONNX Runtime " + version + " isn't known");
    functions = base()->table(kLeastVersion);
    if (!functions) throw std::runtime_error("ONNX Runtime " + version + " is too old");
    return true;
  }();
}

/// Calls a function that may fail.
template <class... Arguments>
void call(Function function, Arguments... arguments) {
  void* const status = reinterpret_cast<void* (*)(Arguments...)>(functions[function])(arguments...);
  if (!status) return;
  const std::string message = reinterpret_cast<const char* (*)(void*)>(functions[ErrorMessage])(status);
  reinterpret_cast<void (*)(void*)>(functions[FreeStatus])(status);
  throw std::runtime_error(message);
}

/// Calls one that gives something through its last argument.
template <class... Arguments>
void* made(Function function, Arguments... arguments) {
  void* result = nullptr;
  call(function, arguments..., &result);
  return result;
}

std::shared_ptr<void> owned(void* object, Function free) {
  return {object, reinterpret_cast<void (*)(void*)>(functions[free])};
}

template <class T>
OnnxModel::Tensor tensor(std::span<T> values, const OnnxModel::Shape& shape, ElementType type) {
  static void* const memory = made(NewMemoryInfo, /*arena*/ 1, /*default*/ 0);
  return owned(made(NewTensor, memory, static_cast<void*>(values.data()), values.size_bytes(), shape.data(),
                    shape.size(), int(type)),
               FreeTensor);
}

}  // namespace

OnnxModel::Tensor OnnxModel::tensorOf(std::span<float> values, const Shape& shape) {
  return tensor(values, shape, Float);
}
OnnxModel::Tensor OnnxModel::tensorOf(std::span<qint64> values, const Shape& shape) {
  return tensor(values, shape, Int64);
}
OnnxModel::Tensor OnnxModel::tensorOf(std::span<bool> values, const Shape& shape) {
  return tensor(values, shape, Bool);
}

std::span<const float> OnnxModel::floatsOf(const Tensor& tensor) {
  const auto shape = owned(made(TensorShape, tensor.get()), FreeShape);
  size_t count = 0;
  call(ElementCount, shape.get(), &count);
  return {static_cast<const float*>(made(TensorData, tensor.get())), count};
}

OnnxModel::OnnxModel(const QString& runtime, const QString& file) {
  load(runtime);
  QFile model(file);
  if (!model.open(QIODevice::ReadOnly)) throw std::runtime_error(model.errorString().toStdString());
  const QByteArray content = model.readAll();
  static void* const environment = made(NewEnvironment, /*errors*/ 3, "speech");
  const auto options = owned(made(NewOptions), FreeOptions);
  // Threads that hear a stretch each are faster than several for one.
  call(SetThreads, options.get(), 1);
  // Unpacks the parameters once, not for each word.
  call(Configure, options.get(), "session.disable_quant_qdq", "1");
  session_ = owned(made(NewSession, environment, static_cast<const void*>(content.constData()),
                        size_t(content.size()), options.get()),
                   FreeSession);
}

std::vector<OnnxModel::Tensor> OnnxModel::run(const std::vector<const char*>& inputs,
                                              const std::vector<Tensor>& values,
                                              const std::vector<const char*>& outputs) const {
  std::vector<void*> in, out(outputs.size());
  for (const Tensor& value : values) in.push_back(value.get());
  call(Run, session_.get(), static_cast<void*>(nullptr), inputs.data(), in.data(), in.size(), outputs.data(),
       outputs.size(), out.data());
  std::vector<Tensor> results;
  for (void* value : out) results.push_back(owned(value, FreeTensor));
  return results;
}
