#pragma once

#include <map>
#include <string>
#include <vector>

// Holds the result of a query: named columns, which are fixed when it is made, and rows of texts.
// Rows and columns are counted from 0. Names of columns are case-sensitive, and of two equal ones
// the first counts.
//
// A function that returns a bool returns false for a row or a column that doesn't exist, and then
// leaves its output alone.
class ResultSet {
 public:
  explicit ResultSet(const std::vector<std::string>& columnNames);

  // Returns the index of the column with this name, or -1 when there is none.
  int getColumnIndex(const std::string& name) const;
  bool getColumnNames(std::vector<std::string>& names) const;
  int getNumberOfRows() const;
  int getNumberOfColumns() const;

  bool getValueAtRowAndColumn(int row, int column, std::string& value) const;
  bool setValueAtRowAndColumn(int row, int column, const std::string& value);
  // Reads the value in this row of the column `name`. Returns false when there is no such row or
  // column. The panel doesn't call this.
  bool getValueForKeyAtRow(const std::string& name, int row, std::string& value) const;
  // Changes the value in this row of the column `name`. Returns false when there is no such row or
  // column.
  bool setValueForKeyAtRow(const std::string& name, int row, const std::string& value);

  // Reads all values of the row, in the order of the columns. Returns false when there is no such
  // row.
  bool getRecordAtIndex(int row, std::vector<std::string>& record) const;
  // Appends a row. Returns false when the record doesn't have one value for each column.
  bool addRecord(const std::vector<std::string>& record);
  // Appends a row of empty texts, and tells its index. Always returns true.
  bool addNewRecord(int& rowIndex);
  // Appends the column's value of every row to `values`. Returns false when there is no such
  // column.
  bool getColumnValues(const std::string& name, std::vector<std::string>& values) const;
  // Adds the row's values to the map, by the names of their columns. A name that the map has
  // already keeps its value. Returns false when there is no such row. The panel doesn't call this.
  bool getEntityAtRow(int row, std::map<std::string, std::string>& entity) const;

  // Not supported: adds nothing, and always returns false. The panel doesn't call this.
  bool addRecordAtIndex(const std::vector<std::string>& record, int index);
  // Not supported: adds nothing, and always returns false. The panel doesn't call this.
  bool addEntity(const std::map<std::string, std::string>& entity);

 private:
  bool hasRow(int row) const;

  std::vector<std::string> columnNames;
  std::vector<std::vector<std::string>> records;
};
