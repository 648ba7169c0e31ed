import { answerRequests } from '#core/media/answer-requests.ts';
import { hashParts, type VideoPart, type VideoPartsRequest } from './video-parts.ts';

let parts: AsyncGenerator<VideoPart, undefined> | undefined;

// One worker reads one video: each request is the same and asks for the next part.
answerRequests(async (request: VideoPartsRequest) => {
  parts ??= hashParts(request);
  return (await parts.next()).value;
});
