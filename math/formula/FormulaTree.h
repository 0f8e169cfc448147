#pragma once

#include <memory>

struct ANTLR3_BASE_TREE_struct;

namespace Brisk::Math {

// What a node of a parsed formula stands for. The numbers are those of the grammar's tokens.
enum class EFormulaNode {
    Param = 4, // a name used as a value: one child, the name
    Negate,    // one operand
    String,    // literals have no children
    Or,        // Or to Pow: the left and the right operand
    And,
    Equals,
    NotEquals,
    LowerThan,
    LowerThanEqual,
    GreaterThan,
    GreaterThanEqual,
    Plus,
    Minus,
    Multiply,
    Divide,
    Modulo,
    Pow,
    Not, // one operand
    Integer,
    Float,
    DateTime,
    Boolean,
    Ident // a call: its arguments; under Param, a name
};

// A node of a tree; valid as long as the tree.
class CFormulaNode {
public:
    explicit CFormulaNode(ANTLR3_BASE_TREE_struct* node) : node_(node) {}

    EFormulaNode GetType() const;
    // As written in the formula.
    const char* GetText() const;
    int GetChildCount() const;
    CFormulaNode GetChild(int index) const;

private:
    ANTLR3_BASE_TREE_struct* node_;
};

// The tree of a formula text, which must outlive it. What is wrong with the text is shown on standard error.
class CFormulaTree {
public:
    explicit CFormulaTree(const char* formula);
    ~CFormulaTree();

    // False when the text is not a formula, or one too large or too deep to work with safely.
    bool IsValid() const;
    CFormulaNode GetRoot() const;

private:
    struct CRun;
    std::unique_ptr<CRun> run_;
};

} // namespace Brisk::Math
