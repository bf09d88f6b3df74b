/** A stranger has nothing to say that is longer. */
const LONGEST_OF_STRANGERS = 4000;
const LONGEST = 2_000_000;

/** Cuts what arrives into lines. Whoever sends more than may be unread is somebody to hang up on. */
export function createLineReader(tell: (line: string) => void, hangUp: () => void) {
  let longest = LONGEST_OF_STRANGERS;
  let unread = '';
  return {
    trust() {
      longest = LONGEST;
    },
    read(text: string) {
      unread += text;
      if (unread.length > longest) {
        unread = '';
        hangUp();
        return;
      }
      const lines = unread.split('\n');
      unread = lines.pop() ?? '';
      for (const line of lines) if (line.trim()) tell(line.trim());
    },
  };
}

/** Keeps what is said before anybody listens, and tells it to the first who does. */
export function createEars<Said>() {
  const missed: Said[] = [];
  let listener: ((said: Said) => void) | undefined;
  return {
    tell(said: Said) {
      if (listener) listener(said);
      else missed.push(said);
    },
    listen(next: (said: Said) => void) {
      listener = next;
      for (const said of missed.splice(0)) next(said);
    },
  };
}
