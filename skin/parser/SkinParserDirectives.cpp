/*
 * Carries out the directives. DEFINE, UNDEFINE, TEMPLATE and REPEAT switch mode_ at their start,
 * which sends the elements inside to StartInDirective, and switch it back at their end; REPEAT
 * then replays its recorded body through this same parser, once for each index. VARIABLE and
 * LOCAL_VARIABLE change variables_ at once, for the elements that follow. Formulas can supply the
 * value of a variable and the count and start of a repeat.
 */
#include "skin/parser/SkinParser.h"

#include "core/CharStringTokenizer.h"
#include "core/ValueToString.h"
#include "math/formula/FormulaFactory.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cmath>

namespace Brisk::AppEngine {
namespace {

constexpr const char* RepeatTemplate = "RepeatTemplate";

bool Calculate(const char* formula, double& value) {
    const std::unique_ptr<Math::IConstant> constant(Math::CFormulaFactory().CreateConstant(formula));
    if (constant) value = constant->Evaluate();
    return constant != nullptr;
}

// Whole numbers without a fraction, others with all their digits.
Core::CCharString FormatNumber(double value) {
    Core::CCharString text;
    // NaN and infinity fail the first test, so the cast only gets what an int can hold. 12.0
    // becomes 12, while 0.1 becomes 0.10000000000000000555.
    if (std::abs(value) <= INT_MAX && value == std::trunc(value)) {
        Core::ValueToString(static_cast<int>(value), text);
        return text;
    }
    // A sign, 20 digits, a point and an exponent such as e-308 make 27 characters. The last place
    // stays free because to_chars writes no terminator.
    char digits[40];
    *std::to_chars(digits, std::end(digits) - 1, value, std::chars_format::general, 20).ptr = 0;
    return digits;
}

} // namespace

bool CSkinParser::OnIncludeBegin(const Containers::IConstNamedAttributes& attributes) {
    const Core::CCharString path(GetPathAttribute(attributes, "file"), true);
    return Include(path.GetString());
}

bool CSkinParser::OnIncludeOnceBegin(const Containers::IConstNamedAttributes& attributes) {
    const Core::CCharString path(GetPathAttribute(attributes, "file"), true);
    // The path is noted before the file is read, so a file that includes itself this way is not
    // read again.
    return !includedOnce_.insert(path).second || Include(path.GetString());
}

bool CSkinParser::OnDefineBegin(const Containers::IConstNamedAttributes&) {
    mode_ = EMode::Define;
    return true;
}

bool CSkinParser::OnUndefineBegin(const Containers::IConstNamedAttributes&) {
    mode_ = EMode::Undefine;
    return true;
}

bool CSkinParser::OnDefineEnd() {
    mode_ = EMode::Dispatch;
    return true;
}

bool CSkinParser::OnTemplateBegin(const Containers::IConstNamedAttributes& attributes) {
    // Set even if BeginTemplate fails, so that the elements inside go to the recorder and not to
    // their handlers.
    mode_ = EMode::RecordTemplate;
    return templates_.BeginTemplate(attributes);
}

bool CSkinParser::OnTemplateEnd() {
    mode_ = EMode::Dispatch;
    return templates_.EndTemplate();
}

bool CSkinParser::OnVariableBegin(const Containers::IConstNamedAttributes& attributes) {
    const char* const id = attributes.GetValue("id");
    if (!id || !*id) return Fail("mandatory id for VARIABLE attribute empty or missing");
    // The attribute override only silences the warning; the value is replaced either way.
    if (variables_.GetValue(id) && !Containers::AttributeEquals(attributes, "override", "true"))
        Log(1, std::string(id) + " variable already in use. New definition will overwrite previous one.");

    const char* const formula = attributes.GetValue("formula");
    if (!formula) {
        variables_.SetValue(id, attributes.GetValue("value"));
        return true;
    }
    double value;
    if (!Calculate(formula, value))
        return Fail(id + std::string(":'") + formula + "' is an invalid formula.");
    variables_.SetValue(id, FormatNumber(value).GetString());
    return true;
}

bool CSkinParser::OnLocalVariableBegin(const Containers::IConstNamedAttributes& attributes) {
    const char* const id = attributes.GetValue("id");
    // Has to be asked before OnVariableBegin sets the value. A name already in use is not listed,
    // so its new value outlives the surrounding element.
    const bool isNew = id && *id && !variables_.GetValue(id);
    const bool result = OnVariableBegin(attributes);
    // It lives as long as the element around this one.
    if (isNew) localVariables_.push_back({depth_ - 1, id});
    return result;
}

bool CSkinParser::OnRepeatBegin(const Containers::IConstNamedAttributes& attributes) {
    const bool isCounted = ReadIntAttribute(attributes, "count", repeat_.count);
    const bool isStarted = ReadIntAttribute(attributes, "start", repeat_.start);
    const char* const indexList = attributes.GetValue("index_list");
    if (indexList && attributes.GetValue("count"))
        Log(1, "REPEAT: index_list attribute overrides count attribute");
    repeat_.indexList = indexList;
    const char* const indexName = attributes.GetValue("index_name");
    repeat_.indexName = indexName ? indexName : "index";
    mode_ = EMode::RecordRepeat;
    repeats_.CreateTemplate(RepeatTemplate, Containers::CNamedAttributes());
    return isCounted && isStarted;
}

bool CSkinParser::OnRepeatEnd() {
    // The mode changes first, or the replayed elements would be recorded again. Likewise repeat_
    // is emptied into a local copy below, because a REPEAT in the body fills it anew during the
    // replay.
    mode_ = EMode::Dispatch;
    repeats_.EndTemplate();
    const std::unique_ptr<IParsedTemplate> body(repeats_.GetTemplatesMap().Detach(RepeatTemplate));
    // A repeat in the body records into the same places.
    repeats_.Reset();
    const CRepeat repeat = std::exchange(repeat_, {});
    if (!body) return true;

    const auto replay = [&](const char* index) {
        Containers::CNamedAttributes parameters;
        parameters.SetValue(repeat.indexName.GetString(), index);
        // Each turn is charged, so that a huge count with an empty body ends as well, before
        // 262144 turns.
        if (!SpendOnElement("REPEAT", parameters)) return false;
        // Each turn has local variables of its own.
        ++depth_;
        const bool result = RunReplay("REPEAT", [&] { delete body->Instantiate(parameters, this); });
        --depth_;
        EndLocalVariables();
        return result;
    };
    if (repeat.indexList.IsEmpty()) {
        Core::CCharString index;
        for (int i = 0; i < repeat.count; ++i) {
            // Added in 64 bits: a start of 2147483647 with a count of 2 gives 2147483647 and
            // 2147483648 instead of overflowing.
            Core::ValueToString(int64_t{repeat.start} + i, index);
            if (!replay(index.GetString())) return false;
        }
        return true;
    }
    Core::CCharStringTokenizer indices(&repeat.indexList, ';');
    for (indices.First(); !indices.IsDone(); indices.Next())
        if (!replay(indices.GetToken().GetString())) return false;
    return true;
}

bool CSkinParser::ReadIntAttribute(const Containers::IConstNamedAttributes& attributes, const char* name,
                                   int& value) {
    const Core::CCharString text(attributes.GetValue(name));
    value = 0;
    // A plain number is consumed whole. Of 12*2 only two of four characters are, so the text is
    // calculated as a formula and gives 24.
    if (Core::CCharString::ParseInt(text.GetString(), &value) == text.GetLength()) return true;
    value = 0;
    double result;
    if (!Calculate(text.GetString(), result))
        return Fail("Line " + std::to_string(GetCurrentLine()) + ":'" + text.GetString() +
                    "' is an invalid formula.");
    // Limited before the cast, which is undefined outside the range of int: 1e12 gives 2147483647.
    // Fractions are cut off, and NaN leaves 0.
    if (!std::isnan(result)) value = static_cast<int>(std::clamp<double>(result, INT_MIN, INT_MAX));
    return true;
}

} // namespace Brisk::AppEngine
