import { readUrl } from '#core/network/read-url.ts';

/** Our own sites. Links to any other stay plain text. */
const officialHosts = (import.meta.env.OFFICIAL_HOSTS ?? 'www.lanqihui.cn help.lanqihui.cn').split(/\s+/);

export interface SupportChatLink {
  readonly start: number;
  readonly end: number;
  readonly url: string;
}

/**
 * What may be meant as a link: it begins with a scheme, with `//` or with a name of a site, and ends where a space or
 * the punctuation of a Chinese sentence does. Letters are ASCII only, so that it may stand right after a Chinese word.
 * After one of the characters in front it would be the rest of something longer, such as an e-mail address.
 */
const candidate =
  /(?<![\w.:/?#&=@%+~\\-])(?:[a-z][a-z\d+.-]*:|\/\/|(?:[a-z\d_-]+\.)+[a-z][a-z\d-]*)[^\s<>"'“”‘’。，、；！？：（）《》【】「」『』]*/gi;

/** Nobody sees them, and they make an address read like another one. */
const invisible = /[\\\p{Cc}\u200B-\u200F\u202A-\u202E\u2066-\u2069]/u;

/** The links to our own sites in a text. */
export function supportChatLinks(text: string): readonly SupportChatLink[] {
  return [...text.matchAll(candidate)].flatMap(({ 0: found, index }) => {
    const written = withoutClosingBrackets(found.replace(/(?<![.,;!?])[.,;!?]+$/, ''));
    const url = /^https:\/\//i.test(written) ? written : `https://${written}`;
    if (invisible.test(written) || !isOfficial(url) || !readUrl(url)) return [];
    return { start: index, end: index + written.length, url };
  });
}

const isOfficial = (url: string) => {
  const host = /^https:\/\/([^/?#]*)/i.exec(url)?.[1]?.toLowerCase().replace(/:443$/, '');
  return host !== undefined && officialHosts.includes(host);
};

/** A link may stand in brackets, and may have some of its own. */
function withoutClosingBrackets(link: string): string {
  const count = (bracket: string) => link.split(bracket).length - 1;
  const surplus = Math.max(0, count(')') - count('('));
  const closing = /(?<!\))\)*$/.exec(link)?.[0].length ?? 0;
  return link.slice(0, link.length - Math.min(surplus, closing));
}
