// The phone's engine knows the language and nothing of Node or a browser; and not all of the language.

const ofTheEngine = new Set(
  `Object Function Array Number parseFloat parseInt Infinity NaN undefined Boolean String Symbol Date Promise RegExp
  Error AggregateError EvalError RangeError ReferenceError SyntaxError TypeError URIError globalThis JSON Math Intl
  ArrayBuffer Uint8Array Int8Array Uint16Array Int16Array Uint32Array Int32Array Float32Array Float64Array
  Uint8ClampedArray BigUint64Array BigInt64Array DataView Map BigInt Set WeakMap WeakSet WeakRef Proxy Reflect decodeURI
  decodeURIComponent encodeURI encodeURIComponent escape unescape eval isFinite isNaN FinalizationRegistry TextEncoder
  atob btoa`.split(/\s+/),
);

const iteratorPrototype = Object.getPrototypeOf(Object.getPrototypeOf([][Symbol.iterator]()));

/** Newer engines have these functions, and the phone's may lack them. */
const newer: ReadonlyArray<readonly [object, string]> = [
  [Array, 'fromAsync'],
  [Object, 'groupBy'],
  [Map, 'groupBy'],
  [Promise, 'withResolvers try'],
  [Set.prototype, 'union intersection difference symmetricDifference isSubsetOf isSupersetOf isDisjointFrom'],
  [String.prototype, 'isWellFormed toWellFormed'],
  [Uint8Array, 'fromBase64 fromHex'],
  [Uint8Array.prototype, 'toBase64 toHex'],
  [ArrayBuffer.prototype, 'transfer transferToFixedLength resize'],
  [RegExp, 'escape'],
  [iteratorPrototype, 'map filter take drop flatMap reduce toArray forEach some every find'],
  [Intl, 'ListFormat PluralRules RelativeTimeFormat Segmenter DisplayNames Locale DurationFormat'],
];

/** Everything that the harness itself still needs of Node. */
const { setTimeout, clearTimeout, setInterval, clearInterval, queueMicrotask, performance } = globalThis;
export const node = { setTimeout, clearTimeout, queueMicrotask, performance, process };

/** Makes this process's own JavaScript what it is on a phone, before the app's code runs in it. */
export function becomePhoneEngine(hostFunctions: Readonly<Record<string, unknown>>): void {
  for (const name of Object.getOwnPropertyNames(globalThis)) {
    if (!ofTheEngine.has(name)) Reflect.deleteProperty(globalThis, name);
  }
  for (const [owner, names] of newer) {
    for (const name of names.split(' ')) Reflect.deleteProperty(owner, name);
  }
  const idOf = (timer: NodeJS.Timeout) => timer[Symbol.toPrimitive]();
  Object.assign(globalThis, {
    global: globalThis,
    setTimeout: (work: () => void, delay?: number) => idOf(setTimeout(work, delay)),
    setInterval: (work: () => void, delay?: number) => idOf(setInterval(work, delay)),
    clearTimeout: (id?: number) => clearTimeout(id),
    clearInterval: (id?: number) => clearInterval(id),
    requestAnimationFrame: (work: (now: number) => void) =>
      idOf(setTimeout(() => work(performance.now()), 16)),
    cancelAnimationFrame: (id?: number) => clearTimeout(id),
    nativePerformanceNow: () => performance.now(),
    HermesInternal: { hasPromise: () => true, enablePromiseRejectionTracker: () => undefined },
    RN$Bridgeless: true,
    ...hostFunctions,
  });
}
