/** What people put before a name, in both languages: without the name it means nobody. */
const BEFORE_NAMES = new Set(
  `aling mang ate kuya ka nanay tatay nay tay inay itay lola lolo tita tito ninang ninong manong manang nong nang
  diko ditse sanse kaka inang tatang boss sir maam ma'am mam madam mr mrs ms miss dr dra doc engr atty prof coach chef
  kap kapitan konsehal pastor father sister brother ma sta sto`.split(/\s+/),
);

const isBeforeName = (word: string) => BEFORE_NAMES.has(word.toLowerCase().replace(/\.$/, ''));

/** How somebody is spoken to: "Nena" of "Nena Reyes", "Aling Nena" of "Aling Nena Reyes". */
export function firstNameOf(fullName: string | undefined): string | undefined {
  const words = (fullName ?? '').trim().split(/\s+/).filter(Boolean);
  const name = words.findIndex((word) => !isBeforeName(word));
  return words.slice(0, (name < 0 ? words.length : name) + 1).join(' ') || undefined;
}

/** Two letters that stand for a face: "NR" of "Aling Nena Reyes". Many put an emoji behind their name. */
export function initialsOf(fullName: string): string {
  const words = fullName.match(/[\p{L}\p{N}][\p{L}\p{M}\p{N}.'’-]*/gu) ?? [];
  const names = words.filter((word) => !isBeforeName(word));
  const [first = '?', ...others] = names.length > 0 ? names : words;
  const last = others.at(-1);
  return (last ? first.charAt(0) + last.charAt(0) : first.slice(0, 2)).toUpperCase();
}
