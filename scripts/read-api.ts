import { fileURLToPath } from 'node:url';
import ts from 'typescript';

/** What the code says of a call or an event. */
export interface ApiEntry {
  /** Its comment, with a line to copy. */
  text: string;
  example: string;
  /** From its types. Absent where there is nothing to tell. */
  takes?: string;
  answers?: string;
  brings?: string;
}

const CONFIG = fileURLToPath(new URL('../tsconfig.json', import.meta.url));
const SOURCES = /\/(sdk\/api\/(api-events|procedures\/[\w-]+)|api\/procedures\/[\w-]+)\.ts$/;
const PAYLOADS = /\/engine\/core\/event-types\.ts$/;

/** In characters. */
const LONGEST_RESULT = 250;

let checker: ts.TypeChecker;

/** The calls and events that have a comment with an example, by their names. */
export function readApi(): Map<string, ApiEntry> {
  const host = { ...ts.sys, onUnRecoverableConfigFileDiagnostic: console.error };
  const { fileNames, options } = ts.getParsedCommandLineOfConfigFile(CONFIG, {}, host)!;
  const roots = fileNames.filter((file) => SOURCES.test(file) || file.endsWith('.d.ts'));
  const program = ts.createProgram(roots, options);
  checker = program.getTypeChecker();

  const payloads = getPayloads(program.getSourceFiles().find(isIn(PAYLOADS))!);
  const entries = new Map<string, ApiEntry>();
  const visit = (node: ts.Node): void => {
    const tag = ts.getJSDocTags(node).find(({ tagName }) => tagName.text === 'example');
    if (tag && tag.parent.parent === node) {
      // The first text in its code is its name.
      const [, name] = node.getText().match(/'(.+?)'/)!;
      const payload = payloads.getProperty(name);
      const type = ts.isPropertyAssignment(node) && checker.getTypeAtLocation(node.initializer);
      entries.set(name, {
        text: ts.getTextOfJSDocComment((tag.parent as ts.JSDoc).comment)!,
        example: ts.getTextOfJSDocComment(tag.comment)!,
        ...(type && type.getCallSignatures().length
          ? describeCall(type)
          : describeEvent(type || undefined, payload && checker.getTypeOfSymbol(payload))),
      });
    }
    ts.forEachChild(node, visit);
  };
  program.getSourceFiles().filter(isIn(SOURCES)).forEach(visit);
  return entries;
}

const isIn =
  (paths: RegExp) =>
  ({ fileName }: ts.SourceFile) =>
    paths.test(fileName);

function getPayloads(source: ts.SourceFile): ts.Type {
  const exported = checker.getExportsOfModule(checker.getSymbolAtLocation(source)!);
  return checker.getDeclaredTypeOfSymbol(exported.find(({ name }) => name === 'EventPayloads')!);
}

function describeCall(type: ts.Type): Partial<ApiEntry> {
  const wanted = getMember(type, 'wanted');
  return {
    takes: wanted && !wanted.isUnion() ? describeWanted(wanted) : undefined,
    answers: describeResult(type),
  };
}

/** Events without a function of their own bring what the engine tells. */
function describeEvent(type: ts.Type | undefined, payload: ts.Type | undefined): Partial<ApiEntry> {
  const tell = type && getMember(type, 'mapFn');
  if (tell) return { brings: describeResult(tell) };
  return {
    brings: type?.getProperties().length || !payload ? undefined : describe(payload, { depth: 1 }),
  };
}

/** The readers say what they want, as they do on the console. */
function describeWanted(reader: ts.Type): string {
  const text = getMember(reader, 'wanted');
  if (text?.isStringLiteral()) return text.value;
  const [signature] = reader.getCallSignatures();
  if (signature) return describe(signature.getReturnType(), { depth: 1, withTypes: true });
  const members = getMembers(reader).map((member) => {
    const type = checker.getTypeOfSymbol(member);
    const isRequired = !(type.getProperty('isRequired')!.flags & ts.SymbolFlags.Optional);
    return `${member.name}${isRequired ? '' : '?'}: ${describeWanted(type)}`;
  });
  return `{ ${members.join(', ')} }`;
}

/** Most calls answer true, which tells nothing. What is too long to read loses its depths. */
function describeResult(type: ts.Type): string | undefined {
  const result = type.getCallSignatures()[0]?.getReturnType();
  if (!result) return undefined;
  const texts = [4, 3, 2, 1].map((depth) => describe(result, { depth }));
  const text = texts.find(({ length }) => length <= LONGEST_RESULT) ?? texts.at(-1)!;
  return ['true', 'void', 'unknown'].includes(text) ? undefined : text;
}

/** Members whose value is plain are only named, unless their types are wanted. */
function describe(type: ts.Type, options: { depth: number; withTypes?: boolean }): string {
  const { depth, withTypes } = options;
  if (type.isUnion()) {
    const parts = type.types
      .filter((part) => !isFailure(part))
      .map((part) => describe(part, options));
    return [...new Set(parts)].join(' | ').replace('false | true', 'boolean');
  }
  if (type.isStringLiteral()) return `'${type.value}'`;
  if (!(type.flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection))) {
    return checker.typeToString(type);
  }
  const contents = checker.getTypeArguments(type as ts.TypeReference);
  if (type.getSymbol()?.name === 'Observable') return describe(contents[0], options);
  if (checker.isArrayType(type) || checker.isTupleType(type)) {
    return `[${contents.map((content) => describe(content, options)).join(', ')}]`;
  }
  if (!depth) return '{ … }';
  const below = { ...options, depth: depth - 1 };
  const byId = type.getStringIndexType();
  if (byId) return `{ [id]: ${describe(byId, below)} }`;
  const members = getMembers(type).map((member) => {
    const text = describe(checker.getTypeOfSymbol(member), below);
    if (withTypes) return `${member.name}?: ${text}`;
    return /[[{]/.test(text) ? `${member.name}: ${text}` : member.name;
  });
  return `{ ${members.join(', ')} }`;
}

/** Calls that can't do what they are asked answer null or an error. */
function isFailure(type: ts.Type): boolean {
  const isNothing = type.flags & (ts.TypeFlags.Undefined | ts.TypeFlags.Null);
  return (
    !!isNothing ||
    type
      .getProperties()
      .map(({ name }) => name)
      .join() === 'error'
  );
}

/** In the order in which they are written. */
function getMembers(type: ts.Type): ts.Symbol[] {
  const getPlace = ({ declarations }: ts.Symbol) => declarations?.[0].pos ?? 0;
  return type.getProperties().sort((one, other) => getPlace(one) - getPlace(other));
}

function getMember(type: ts.Type, name: string): ts.Type | undefined {
  const member = type.getProperty(name);
  return member && checker.getNonNullableType(checker.getTypeOfSymbol(member));
}
