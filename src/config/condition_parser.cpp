#include "config/condition_parser.h"

#include <fmt/core.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <stdexcept>

#include "engine/log.h"
#include "engine/utf8.h"

namespace config {

using engine::Utf8::LowerCase;

namespace {

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return LowerCase(x) == LowerCase(y); });
}

/// The length of the white space at the start of the text, 0 for none. Beyond ASCII these are the no-break,
/// typographic and ideographic spaces that slip in when a condition is pasted from a document.
size_t SpaceLength(std::string_view text) {
    auto c = static_cast<unsigned char>(text[0]);
    if (c == ' ' || (c >= '\t' && c <= '\r')) return 1;
    if (c < 0x80) return 0;
    if (text.starts_with("\u0085") || text.starts_with("\u00a0")) return 2;
    static constexpr std::string_view wide[] = {"\u1680", "\u2000", "\u2001", "\u2002", "\u2003", "\u2004",
                                                "\u2005", "\u2006", "\u2007", "\u2008", "\u2009", "\u200a",
                                                "\u2028", "\u2029", "\u202f", "\u205f", "\u3000"};
    return std::ranges::any_of(wide, [text](auto space) { return text.starts_with(space); }) ? 3 : 0;
}

/// Reads "-1,234.5e3" with white space around it.
float ToFloat(std::string_view text) {
    auto fail = [text] { throw std::runtime_error(fmt::format("\"{}\" is not a number", text)); };
    std::string_view rest = text;
    while (!rest.empty() && SpaceLength(rest)) rest.remove_prefix(SpaceLength(rest));
    while (!rest.empty() && SpaceLength(rest.substr(rest.size() - 1))) rest.remove_suffix(1);
    bool negative = rest.starts_with('-');
    if (negative || rest.starts_with('+')) rest.remove_prefix(1);
    // Words such as "inf" are no numbers here.
    if (rest.empty() || !(std::isdigit(static_cast<unsigned char>(rest[0])) || rest[0] == '.')) fail();

    std::string plain;
    if (rest.find(',') != rest.npos) {
        size_t whole = std::min(rest.find_first_of(".eE"), rest.size());
        plain = rest;
        plain.erase(std::remove(plain.begin(), plain.begin() + long(whole), ','),
                    plain.begin() + long(whole));
        rest = plain;
    }
    float value = 0;
    auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
    if (error != std::errc() || end != rest.data() + rest.size()) fail();
    return negative ? -value : value;
}

/// Calls `use` with the operand's present text, without copying a constant.
template <class Use>
auto WithText(const TextOperand& operand, Use use) {
    return operand.variable ? use(std::string_view((*operand.variable)()))
                            : use(std::string_view(operand.word));
}

Predicate ToPredicate(Operand operand) {
    if (auto* predicate = std::get_if<Predicate>(&operand)) return std::move(*predicate);
    return [text = std::get<TextOperand>(std::move(operand))] {
        return WithText(text, [](auto value) { return EqualIgnoringCase(value, "true"); });
    };
}

Predicate Equal(Operand left, Operand right) {
    auto* leftText = std::get_if<TextOperand>(&left);
    auto* rightText = std::get_if<TextOperand>(&right);
    if (leftText && rightText)
        return [a = std::move(*leftText), b = std::move(*rightText)] {
            return WithText(
                a, [&b](auto x) { return WithText(b, [x](auto y) { return EqualIgnoringCase(x, y); }); });
        };
    if (!leftText && !rightText)
        return [a = std::get<Predicate>(left), b = std::get<Predicate>(right)] { return a() == b(); };
    if (rightText) std::swap(left, right);
    // Combined with a result, only the text "true" counts as true; "True" does not.
    return [a = std::get<TextOperand>(left), b = std::get<Predicate>(right)] {
        return WithText(a, [](auto value) { return value == "true"; }) == b();
    };
}

Predicate NotEqual(Operand left, Operand right) {
    return [equal = Equal(std::move(left), std::move(right))] { return !equal(); };
}

TextOperand NeedText(Operand operand, const char* place) {
    if (auto* text = std::get_if<TextOperand>(&operand)) return std::move(*text);
    throw std::invalid_argument(std::string(place) + " cannot use the result of another operator.");
}

template <class Compare>
Predicate Numbers(Operand left, Operand right) {
    return [a = NeedText(std::move(left), "A comparison"), b = NeedText(std::move(right), "A comparison")] {
        return Compare()(WithText(a, ToFloat), WithText(b, ToFloat));
    };
}

Predicate And(Operand left, Operand right) {
    return [a = ToPredicate(std::move(left)), b = ToPredicate(std::move(right))] {
        bool first = a(), second = b();
        return first && second;
    };
}

Predicate Or(Operand left, Operand right) {
    return [a = ToPredicate(std::move(left)), b = ToPredicate(std::move(right))] {
        bool first = a(), second = b();
        return first || second;
    };
}

/// A word without commas is searched as it is. "3,13" searches the items 3 and 13 in a text such as
/// ",3,7,13". When `wanted`, all must be there, else none may.
template <bool wanted>
Predicate Contains(Operand left, Operand right) {
    TextOperand list = NeedText(std::move(left), "HAS");
    TextOperand word = NeedText(std::move(right), "HAS");
    if (word.variable) throw std::invalid_argument("HAS needs a constant on its right.");

    if (word.word.find(',') == std::string::npos)
        return [list = std::move(list), word = std::move(word.word)] {
            return WithText(list, [&word](auto text) { return (text.find(word) != text.npos) == wanted; });
        };
    std::vector<std::string> items;
    for (size_t start = 0; start < word.word.size();) {
        size_t end = std::min(word.word.find(',', start), word.word.size());
        if (end > start) items.push_back(fmt::format(",{},", word.word.substr(start, end - start)));
        start = end + 1;
    }
    return [list = std::move(list), items = std::move(items)] {
        return WithText(list, [&items](auto text) {
            std::string closed = std::string(text) + ",";
            return std::ranges::all_of(
                items, [&closed](const auto& item) { return (closed.find(item) != closed.npos) == wanted; });
        });
    };
}

struct Operator {
    std::string_view token;
    int priority;
    Predicate (*build)(Operand left, Operand right);
};
constexpr Operator Operators[] = {
    {"||", 0, Or},
    {"&&", 1, And},
    {"==", 2, Equal},
    {"!=", 2, NotEqual},
    {">", 2, Numbers<std::greater<>>},
    {"<", 2, Numbers<std::less<>>},
    {">=", 2, Numbers<std::greater_equal<>>},
    {"<=", 2, Numbers<std::less_equal<>>},
    {"HAS", 3, Contains<true>},
    {"HAST", 3, Contains<false>},
};

const Operator* FindOperator(std::string_view token) {
    auto found = std::ranges::find(Operators, token, &Operator::token);
    return found == std::end(Operators) ? nullptr : found;
}

/// The operands and operators that are not yet combined.
struct Stacks {
    std::vector<Operand> operands;
    std::vector<std::string> operators;

    void Apply() {
        if (operands.size() < 2) throw std::invalid_argument("Invalid expression: missing values.");
        Operand right = std::move(operands.back());
        operands.pop_back();
        Operand left = std::move(operands.back());
        operands.pop_back();
        operands.push_back(
            OperatorEvaluator::ApplyOperator(std::move(left), std::move(right), operators.back()));
        operators.pop_back();
    }

    void CloseParenthesis() {
        while (!operators.empty() && operators.back() != "(") Apply();
        if (operators.empty()) throw std::invalid_argument("Invalid expression: \")\" without \"(\".");
        operators.pop_back();
    }
};

}  // namespace

std::vector<std::string> Tokenizer::Tokenize(std::string_view text) {
    static constexpr std::string_view pairs[] = {"&&", "||", "==", "!=", ">=", "<="};
    std::vector<std::string> tokens;
    while (!text.empty()) {
        if (size_t space = SpaceLength(text)) {
            text.remove_prefix(space);
            continue;
        }
        size_t length = 1;
        if (std::ranges::find(pairs, text.substr(0, 2)) != std::end(pairs))
            length = 2;
        else if (std::string_view("()<>").find(text[0]) == std::string_view::npos)
            while (length < text.size() &&
                   std::string_view("()<>").find(text[length]) == std::string_view::npos &&
                   !SpaceLength(text.substr(length)))
                ++length;
        tokens.emplace_back(text.substr(0, length));
        text.remove_prefix(length);
    }
    return tokens;
}

bool OperatorEvaluator::IsOperator(const std::string& token) {
    return FindOperator(token) != nullptr;
}

int OperatorEvaluator::GetPriority(const std::string& token) {
    const Operator* found = FindOperator(token);
    return found ? found->priority : -1;
}

Predicate OperatorEvaluator::ApplyOperator(Operand left, Operand right, const std::string& token) {
    const Operator* found = FindOperator(token);
    if (!found) throw std::invalid_argument("Unsupported operator: " + token);
    return found->build(std::move(left), std::move(right));
}

std::shared_ptr<const Variable> VariableProvider::GetVariable(const std::string& name) const {
    auto found = _variables.find(name);
    if (found == _variables.end()) throw std::invalid_argument("Unknown variable: " + name);
    return found->second;
}

std::shared_ptr<const Predicate> ConditionParser::CompileCondition(const std::string& text) const {
    static const auto always = std::make_shared<const Predicate>([] { return true; });
    static const auto never = std::make_shared<const Predicate>([] { return false; });
    if (text.empty()) return always;
    try {
        return std::make_shared<const Predicate>([condition = BuildCondition(text)] {
            try {
                return condition();
            } catch (const std::exception& error) {
                engine::log::Warning("Error in CheckAttributes: {}", error.what());
                return false;
            }
        });
    } catch (const std::exception& error) {
        engine::log::Error("Build condition error: {}\n{}", text, error.what());
        return never;
    }
}

Predicate ConditionParser::BuildCondition(const std::string& text) const {
    Stacks stacks;
    for (auto& token : Tokenizer::Tokenize(text)) {
        if (token == "(") {
            stacks.operators.push_back(token);
        } else if (token == ")") {
            stacks.CloseParenthesis();
        } else if (_variables->IsVariable(token)) {
            stacks.operands.push_back(TextOperand{token, _variables->GetVariable(token)});
        } else if (OperatorEvaluator::IsOperator(token)) {
            int priority = OperatorEvaluator::GetPriority(token);
            while (!stacks.operators.empty() &&
                   OperatorEvaluator::GetPriority(stacks.operators.back()) >= priority)
                stacks.Apply();
            stacks.operators.push_back(token);
        } else {
            stacks.operands.push_back(TextOperand{token, nullptr});
        }
    }
    while (!stacks.operators.empty()) stacks.Apply();
    if (stacks.operands.empty()) throw std::invalid_argument("Invalid expression: nothing to evaluate.");
    return ToPredicate(std::move(stacks.operands.back()));
}

}  // namespace config
