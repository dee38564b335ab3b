#pragma once

#include <map>
#include <string>
#include <vector>

// The answer to a query: named columns, fixed when the set is made, and rows of texts. Rows and
// columns count from 0. Names are compared with their case, and of two equal ones the first counts.
//
// What names a row or column that isn't there answers false and leaves its output alone.
class ResultSet {
 public:
  explicit ResultSet(const std::vector<std::string>& columnNames);

  int getColumnIndex(const std::string& name) const;  // -1 when there is none
  bool getColumnNames(std::vector<std::string>& names) const;
  int getNumberOfRows() const;
  int getNumberOfColumns() const;

  bool getValueAtRowAndColumn(int row, int column, std::string& value) const;
  bool setValueAtRowAndColumn(int row, int column, const std::string& value);
  bool getValueForKeyAtRow(const std::string& name, int row, std::string& value) const;
  bool setValueForKeyAtRow(const std::string& name, int row, const std::string& value);

  bool getRecordAtIndex(int row, std::vector<std::string>& record) const;
  // False when the record doesn't have one value for each column.
  bool addRecord(const std::vector<std::string>& record);
  // Appends a row of empty texts.
  bool addNewRecord(int& rowIndex);
  // Appends the column's value of every row.
  bool getColumnValues(const std::string& name, std::vector<std::string>& values) const;
  // Adds the row's values by column name, without replacing what the map holds already.
  bool getEntityAtRow(int row, std::map<std::string, std::string>& entity) const;

  // Not supported: always false.
  bool addRecordAtIndex(const std::vector<std::string>& record, int index);
  bool addEntity(const std::map<std::string, std::string>& entity);

 private:
  bool hasRow(int row) const;

  std::vector<std::string> columnNames;
  std::vector<std::vector<std::string>> records;
};
