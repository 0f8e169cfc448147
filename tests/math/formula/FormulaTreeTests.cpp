/*
 * Checks how formula text is read into a tree, by printing the tree in prefix form and comparing
 * it with the expected text. The table covers precedence, the forms of names and literals, and
 * what is refused. A second test looks at the errors written to stderr: they must show the
 * formula, but not grow without bound.
 */
#include "math/formula/FormulaTree.h"

#include <gtest/gtest.h>
#include <string>

using namespace Brisk::Math;

namespace {

// As (operator operand operand); a name used as a value is (PARAM name), an operator as it was written.
std::string ToString(const CFormulaNode& node) {
    // Brackets appear only around a node with children, so the call x() prints as x, while the
    // value x prints as (PARAM x).
    std::string text = node.GetText();
    for (int i = 0; i < node.GetChildCount(); ++i)
        text += " " + ToString(node.GetChild(i));
    return node.GetChildCount() > 0 ? "(" + text + ")" : text;
}

std::string Read(const char* formula) {
    // The tree stays alive while its root is printed, and the root is asked for only when the tree
    // is valid.
    const CFormulaTree tree(formula);
    return tree.IsValid() ? ToString(tree.GetRoot()) : "invalid";
}

TEST(FormulaTree, Reads) {
    // Operators from loosest to tightest: or, and, equality, comparison, sum, product, power,
    // sign. Those of one level group from the left, power included. A sign may follow an operator,
    // as in 2 - -3, but two signs or two nots in a row need brackets. A number may begin with a
    // dot but not end with one.
    const struct {
        const char* formula;
        const char* tree;
    } cases[] = {
        {"x", "(PARAM x)"},
        {"x()", "x"},
        {"f(1, 2, a or b)", "(f 1 2 (or (PARAM a) (PARAM b)))"},
        {"1 - 2 - 3", "(- (- 1 2) 3)"},
        {"2^3^2", "(^ (^ 2 3) 2)"},
        {"1 or 2 and 3 = 4 < 5 + 6 * 7 ^ -8", "(or 1 (and 2 (= 3 (< 4 (+ 5 (* 6 (^ 7 (NEGATE 8))))))))"},
        {"-1 ^ 2 % 3 - 4 >= 5 <> 6 && 7 || 8", "(|| (&& (<> (>= (- (% (^ (NEGATE 1) 2) 3) 4) 5) 6) 7) 8)"},
        {"(1 + 2) * (3)", "(* (+ 1 2) 3)"},
        {"2 - -3", "(- 2 (NEGATE 3))"},
        {"-(-3)", "(NEGATE (NEGATE 3))"},
        {"not (not true)", "(not (not true))"},
        {"!x!=!(y)", "(!= (! (PARAM x)) (! (PARAM y)))"},
        {"a<=b==c>d", "(== (<= (PARAM a) (PARAM b)) (> (PARAM c) (PARAM d)))"},
        // A keyword is a whole word in lower case, and dots belong to names.
        {"order+andy+notes+True+or1+not.x",
         "(+ (+ (+ (+ (+ (PARAM order) (PARAM andy)) (PARAM notes)) (PARAM "
         "True)) (PARAM or1)) (PARAM not.x))"},
        {"$a._b9.c", "(PARAM $a._b9.c)"},
        {"\t12 \n/\f.5\r", "(/ 12 .5)"},
        {"'it\\'s \\u12aF \\\\ \xe9'", "'it\\'s \\u12aF \\\\ \xe9'"},
        {"#2015-01-01\n10:00#", "#2015-01-01\n10:00#"},
        // Characters that begin no token are skipped.
        {"1 + @2", "(+ 1 2)"},
        {"1\v +\xe9 2;", "(+ 1 2)"},

        {nullptr, "invalid"},
        {"", "invalid"},
        {"  ", "invalid"},
        {"- -3", "invalid"},
        {"not not x", "invalid"},
        {"x !y", "invalid"},
        {"x y", "invalid"},
        {"1 2", "invalid"},
        {"1.5.2", "invalid"},
        {"1e3", "invalid"},
        {"1. + 2", "invalid"},
        {"f(1,)", "invalid"},
        {"f(,1)", "invalid"},
        {"(1, 1)", "invalid"},
        {"()", "invalid"},
        {"(1", "invalid"},
        {"1)", "invalid"},
        {"1 +", "invalid"},
        {"'open", "invalid"},
        {"'\\q'", "invalid"},
        {"'a\nb'", "invalid"},
        {"#open", "invalid"},
    };
    // A null pointer must not be streamed as a string, so the message names it.
    for (const auto& [formula, tree] : cases)
        EXPECT_EQ(Read(formula), tree) << (formula ? formula : "null");
}

TEST(FormulaTree, ShowsErrorsWithTheFormula) {
    testing::internal::CaptureStderr();
    // Only the error output matters here, so the result is dropped.
    Read("gain + * 2");
    EXPECT_NE(testing::internal::GetCapturedStderr().find("gain + * 2"), std::string::npos);

    // The text is quoted with every error, so of a long one only the beginning.
    testing::internal::CaptureStderr();
    // Each of the 2000 characters begins no token. Quoting the full text for each would take 2000
    // * 2000 characters, while the check allows fewer than 600 for each.
    Read(std::string(2000, '@').c_str());
    EXPECT_LT(testing::internal::GetCapturedStderr().size(), 2000 * 600u);
}

} // namespace
