#pragma once

#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace engine::listening {

/// Fitted weights: one sum for each row, which holds a weight for each input, then a constant.
class Weights {
 public:
  std::vector<float> apply(std::span<const float> inputs) const;

 private:
  friend class Parameters;
  std::vector<std::vector<float>> rows_;
};

/// A model's file: its contract on the first line, then a name and its numbers on each line.
class Parameters {
 public:
  /// Throws EngineError when the file can't be read, is of another contract, or holds what is no number.
  Parameters(const std::filesystem::path& path, const std::string& contract);

  /// These throw EngineError when the name is missing, or has another count of numbers.
  float number(const std::string& name) const { return weights(name, 1, 0).rows_[0][0]; }
  Weights weights(const std::string& name, size_t rows, size_t inputs) const;

 private:
  std::map<std::string, Weights> lines_;
};

}  // namespace engine::listening
