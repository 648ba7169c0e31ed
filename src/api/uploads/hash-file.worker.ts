import { answerRequests } from '#core/media/answer-requests.ts';
import { hashFile } from './video-parts.ts';

answerRequests(hashFile);
