#include "math/formula/FormulaTree.h"

#include <cstring>
#include <new>
#include <string>
#include <utility>
#include <vector>

#include <FormulaLexer.h>
#include <FormulaParser.h>

namespace Brisk::Math {

namespace {

static_assert(static_cast<int>(EFormulaNode::Param) == PARAM &&
              static_cast<int>(EFormulaNode::Ident) == IDENT);

// Formulas are lines that somebody wrote. Skins come from outside, so what is far beyond that is refused: the
// parser takes some hundred bytes for each character, and function objects evaluate, copy and destroy
// themselves recursively, on threads with little stack.
constexpr size_t MaxLength = 65536;
constexpr int MaxDepth = 500;
constexpr size_t MaxQuoted = 200;

struct CFree {
    template <class T>
    void operator()(T* object) const {
        object->free(object);
    }
};

template <class T>
using THolder = std::unique_ptr<T, CFree>;

// The parser's library makes null when memory runs out.
template <class T>
THolder<T> Hold(T* object) {
    if (!object) throw std::bad_alloc();
    return THolder<T>(object);
}

bool IsDeeperThan(CFormulaNode root, int depth) {
    std::vector<std::pair<CFormulaNode, int>> open{{root, 1}};
    while (!open.empty()) {
        const auto [node, level] = open.back();
        if (level > depth) return true;
        open.pop_back();
        for (int i = 0; i < node.GetChildCount(); ++i)
            open.emplace_back(node.GetChild(i), level + 1);
    }
    return false;
}

pANTLR3_UINT8 ToInput(const char* text) { return reinterpret_cast<pANTLR3_UINT8>(const_cast<char*>(text)); }

} // namespace

EFormulaNode CFormulaNode::GetType() const { return static_cast<EFormulaNode>(node_->getType(node_)); }

const char* CFormulaNode::GetText() const {
    return reinterpret_cast<const char*>(node_->getText(node_)->chars);
}

int CFormulaNode::GetChildCount() const { return static_cast<int>(node_->getChildCount(node_)); }

CFormulaNode CFormulaNode::GetChild(int index) const {
    return CFormulaNode(static_cast<pANTLR3_BASE_TREE>(node_->getChild(node_, index)));
}

// The parser's objects, in the order in which they build upon each other.
struct CFormulaTree::CRun {
    explicit CRun(const char* formula)
        : quoted(formula, strnlen(formula, MaxQuoted)),
          input(Hold(antlr3StringStreamNew(ToInput(formula), ANTLR3_ENC_8BIT, std::strlen(formula),
                                           ToInput(quoted.c_str())))),
          lexer(Hold(FormulaLexerNew(input.get()))),
          tokens(Hold(antlr3CommonTokenStreamSourceNew(1025, TOKENSOURCE(lexer)))),
          parser(Hold(FormulaParserNew(tokens.get()))),
          root(parser->expression(parser.get()).tree) {}

    std::string quoted; // names the input in the diagnostics
    THolder<ANTLR3_INPUT_STREAM> input;
    THolder<FormulaLexer> lexer;
    THolder<ANTLR3_COMMON_TOKEN_STREAM> tokens;
    THolder<FormulaParser> parser;
    pANTLR3_BASE_TREE root;
};

CFormulaTree::CFormulaTree(const char* formula) {
    if (formula && strnlen(formula, MaxLength + 1) <= MaxLength) run_ = std::make_unique<CRun>(formula);
}

CFormulaTree::~CFormulaTree() = default;

bool CFormulaTree::IsValid() const {
    return run_ && run_->parser->pParser->rec->state->errorCount == 0 && !IsDeeperThan(GetRoot(), MaxDepth);
}

CFormulaNode CFormulaTree::GetRoot() const { return CFormulaNode(run_->root); }

} // namespace Brisk::Math
