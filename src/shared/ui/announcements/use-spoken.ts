import { useEffect, useRef } from 'react';
import { announce } from './announce.ts';

/** Announces a text each time it has changed, whatever shows it. Nothing is said while there is none. */
export function useSpoken(text: string | undefined) {
  const last = useRef(text);
  useEffect(() => {
    if (text !== last.current && text) announce(text);
    last.current = text;
  }, [text]);
}
