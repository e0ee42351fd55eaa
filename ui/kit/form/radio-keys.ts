/** Which of so many choices a key leads to from the present one, around the ends; nothing for other keys. */
export function choiceOfKey(key: string, present: number, count: number): number | undefined {
  const next = {
    ArrowRight: present + 1,
    ArrowDown: present + 1,
    ArrowLeft: present - 1,
    ArrowUp: present - 1,
    Home: 0,
    End: count - 1,
  }[key]
  return next === undefined ? undefined : (next + count) % count
}
