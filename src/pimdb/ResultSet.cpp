#include "pimdb/ResultSet.h"

#include <algorithm>

ResultSet::ResultSet(const std::vector<std::string>& columnNames) : columnNames(columnNames) {}

int ResultSet::getColumnIndex(const std::string& name) const {
  const auto found = std::find(columnNames.begin(), columnNames.end(), name);
  return found == columnNames.end() ? -1 : static_cast<int>(found - columnNames.begin());
}

bool ResultSet::getColumnNames(std::vector<std::string>& names) const {
  names = columnNames;
  return true;
}

int ResultSet::getNumberOfRows() const {
  return static_cast<int>(records.size());
}

int ResultSet::getNumberOfColumns() const {
  return static_cast<int>(columnNames.size());
}

bool ResultSet::hasRow(int row) const {
  return row >= 0 && row < getNumberOfRows();
}

bool ResultSet::getValueAtRowAndColumn(int row, int column, std::string& value) const {
  if (!hasRow(row) || column < 0 || column >= getNumberOfColumns()) return false;
  value = records[row][column];
  return true;
}

bool ResultSet::setValueAtRowAndColumn(int row, int column, const std::string& value) {
  if (!hasRow(row) || column < 0 || column >= getNumberOfColumns()) return false;
  records[row][column] = value;
  return true;
}

bool ResultSet::getValueForKeyAtRow(const std::string& name, int row, std::string& value) const {
  return getValueAtRowAndColumn(row, getColumnIndex(name), value);
}

bool ResultSet::setValueForKeyAtRow(const std::string& name, int row, const std::string& value) {
  return setValueAtRowAndColumn(row, getColumnIndex(name), value);
}

bool ResultSet::getRecordAtIndex(int row, std::vector<std::string>& record) const {
  if (!hasRow(row)) return false;
  record = records[row];
  return true;
}

bool ResultSet::addRecord(const std::vector<std::string>& record) {
  if (record.size() != columnNames.size()) return false;
  records.push_back(record);
  return true;
}

bool ResultSet::addNewRecord(int& rowIndex) {
  rowIndex = getNumberOfRows();
  records.emplace_back(columnNames.size());
  return true;
}

bool ResultSet::getColumnValues(const std::string& name, std::vector<std::string>& values) const {
  const int column = getColumnIndex(name);
  if (column < 0) return false;
  for (const auto& record : records) values.push_back(record[column]);
  return true;
}

bool ResultSet::getEntityAtRow(int row, std::map<std::string, std::string>& entity) const {
  if (!hasRow(row)) return false;
  for (std::size_t i = 0; i < columnNames.size(); ++i) {
    entity.try_emplace(columnNames[i], records[row][i]);
  }
  return true;
}

bool ResultSet::addRecordAtIndex(const std::vector<std::string>&, int) {
  return false;
}

bool ResultSet::addEntity(const std::map<std::string, std::string>&) {
  return false;
}
