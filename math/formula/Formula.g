// The formula language: arithmetic and logic over numbers, names and calls. FormulaTree.h says what the tree
// looks like. Every operator between two operands is left-associative, the power too, and a unary minus binds
// tighter than a power: -2^2 is 4.
grammar Formula;

options {
    language = C;
    output = AST;
    ASTLabelType = pANTLR3_BASE_TREE;
    tokenVocab = FormulaNodes;
}

tokens {
    PARAM;
    NEGATE;
}

@parser::context {
    // Levels of parentheses and calls that are being read.
    int nesting;
}

expression : logicalExpression EOF! ;

// All nesting comes through here, so this is where it is kept from exhausting the stack. After an error the
// count stays too high, which does no harm: the formula is invalid already.
logicalExpression
@init { ++ctx->nesting; }
@after { --ctx->nesting; }
    : {
        if (ctx->nesting > 100) {
            CONSTRUCTEX();
            EXCEPTION->type = ANTLR3_FAILED_PREDICATE_EXCEPTION;
            EXCEPTION->message = (void*)"nested too deeply";
            goto rulelogicalExpressionEx;
        }
      }
      andExpression (OR^ andExpression)*
    ;

andExpression : equalityExpression (AND^ equalityExpression)* ;
equalityExpression : relationalExpression ((EQUALS^ | NOTEQUALS^) relationalExpression)* ;
relationalExpression : additiveExpression ((LTH^ | LTEQ^ | GT^ | GTEQ^) additiveExpression)* ;
additiveExpression : multiplicativeExpression ((PLUS^ | MINUS^) multiplicativeExpression)* ;
multiplicativeExpression : powerExpression ((MULT^ | DIV^ | MOD^) powerExpression)* ;
powerExpression : unaryExpression (POW^ unaryExpression)* ;

unaryExpression
    : MINUS primaryExpression -> ^(NEGATE primaryExpression)
    | NOT^ primaryExpression
    | primaryExpression
    ;

primaryExpression
    : '('! logicalExpression ')'!
    | atomExpression
    ;

atomExpression
    : INTEGER
    | FLOAT
    | DATETIME
    | BOOLEAN
    | STRING
    | functionCall
    | parameterReference
    ;

parameterReference : IDENT -> ^(PARAM IDENT) ;

functionCall : IDENT '(' (logicalExpression (',' logicalExpression)*)? ')' -> ^(IDENT logicalExpression*) ;

OR : 'or' | '||' ;
AND : 'and' | '&&' ;
EQUALS : '=' | '==' ;
NOTEQUALS : '!=' | '<>' ;
LTH : '<' ;
LTEQ : '<=' ;
GT : '>' ;
GTEQ : '>=' ;
PLUS : '+' ;
MINUS : '-' ;
MULT : '*' ;
DIV : '/' ;
MOD : '%' ;
POW : '^' ;
NOT : 'not' | '!' ;

STRING : '\'' (EscapeSequence | ~('\u0000'..'\u001f' | '\\' | '\''))* '\'' ;
INTEGER : ('0'..'9')+ ;
FLOAT : ('0'..'9')* '.' ('0'..'9')+ ;
DATETIME : '#' (~'#')* '#' ;
BOOLEAN : 'true' | 'false' ;
// Dots belong to a name: the objects of a skin are called such as dsp.gain.
IDENT : ('a'..'z' | 'A'..'Z' | '_' | '$') ('a'..'z' | 'A'..'Z' | '0'..'9' | '_' | '$' | '.')* ;

fragment EscapeSequence : '\\' ('n' | 'r' | 't' | '\'' | '\\' | 'u' HexDigit HexDigit HexDigit HexDigit) ;
fragment UnicodeEscape : 'u' HexDigit HexDigit HexDigit HexDigit ;
fragment HexDigit : '0'..'9' | 'A'..'F' | 'a'..'f' ;

WS : (' ' | '\t' | '\n' | '\f' | '\r') { $channel = HIDDEN; } ;
