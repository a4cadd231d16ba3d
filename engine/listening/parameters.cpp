/*
 * Reads a model from a text file into named rows of numbers and applies such rows as linear sums.
 * The constructor checks the contract and that the values are numbers; their counts are checked
 * when weights or number asks for a name.
 */
#include "engine/listening/parameters.h"

#include <numeric>
#include <sstream>

#include "engine/media/engine_error.h"
#include "engine/media/file.h"

namespace engine::listening {

std::vector<float> Weights::apply(std::span<const float> inputs) const {
  std::vector<float> sums;
  sums.reserve(rows_.size());
  // The constant at the end of a row is where its sum starts: the row 2 3 1 with inputs 4 and 5
  // gives 1 + 8 + 15 = 24.
  for (const std::vector<float>& row : rows_)
    sums.push_back(std::inner_product(inputs.begin(), inputs.end(), row.begin(), row.back()));
  return sums;
}

Parameters::Parameters(const std::filesystem::path& path, const std::string& contract) {
  constexpr uint64_t kMostBytes = 1 << 20;
  if (File::open(path).size() > kMostBytes) throw EngineError("The model is too large");
  std::istringstream file(readFile(path));
  std::string line;
  if (!std::getline(file, line) || line != contract) throw EngineError("The model is not of " + contract);
  while (std::getline(file, line)) {
    std::istringstream words(line);
    std::string name;
    if (!(words >> name) || name.starts_with('#')) continue;
    // A name that comes again adds a row, so the order of its lines is that of the sums.
    std::vector<float>& values = lines_[name].rows_.emplace_back();
    // Skipping blanks first keeps those at a line's end from being taken for a bad number.
    while (!(words >> std::ws).eof()) {
      if (!(words >> values.emplace_back())) throw EngineError("The model holds no number for " + name);
    }
  }
}

Weights Parameters::weights(const std::string& name, size_t rows, size_t inputs) const {
  const auto found = lines_.find(name);
  if (found == lines_.end()) throw EngineError("The model lacks " + name);
  const auto fits = [&](const std::vector<float>& row) { return row.size() == inputs + 1; };
  if (found->second.rows_.size() != rows || !std::ranges::all_of(found->second.rows_, fits))
    throw EngineError("The model has a wrong count of " + name);
  return found->second;
}

}  // namespace engine::listening
