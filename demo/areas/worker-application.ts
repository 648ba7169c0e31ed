/*
 * Plays the platform, the bank and the two wallets for somebody applying to become a technician.
 * Handlers check the state of the application and write through change; byItself then plans the
 * outside decision, which runs one of the actions that the area also returns to its callers.
 * Approval starts the opening of the receiving account, the opened account lets both wallets be
 * confirmed, and receivingChannelsReady turns true once both have been. Profile and onboarding
 * belong to workerProfiles, while files, receiving details, submission counts and diagnostics are
 * held here in memory.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type {
  WorkerCommitmentVideoModel,
  WorkerOnboardingModel,
  WorkerReceivingDetailsModel,
} from '#api/worker-onboarding-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { qrPicture } from '../qr-picture.ts';
import { bankNames } from '../world/banks.ts';
import { technicians } from '../world/technicians.ts';
import { regionNames } from './regions.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';
import { uploads } from './uploads.ts';
import { type ApplicationStatus, workerProfiles } from './worker-profiles.ts';

type Onboarding = WireOf<typeof WorkerOnboardingModel>;
type ReceivingDetails = NonNullable<WireOf<typeof WorkerReceivingDetailsModel>['details']>;
type CommitmentVideo = WireOf<typeof WorkerCommitmentVideoModel>;
type CorrectionTarget = 'CERTIFICATION' | 'RECEIVING' | 'BOTH';

/** What the platform, a bank or a wallet takes for one decision. */
const decisionMs = 8000;

/** Each is confirmed by a code of its own. */
const wechatSteps = ['CONTACT_CONFIRM', 'LEGAL_CONFIRM', 'AUDIT_PASS'];

/** Where Alipay shows its codes, and where it keeps their pictures. */
const alipayCodes = 'https://mobilecodec.alipay.com/show.htm';
const alipayPictures = 'https://t.alipayobjects.com/codes/';

/** The way from the first thought of becoming a technician to the first order. */
export const workerApplication = {
  name: 'workerApplication',
  open({ api, site, use }) {
    const { accountOf, accountNamed } = use(sessions);
    const { now, byItself } = use(timetable);
    const { takeUploads } = use(uploads);
    const { applicantOf, change } = use(workerProfiles);

    // The files by paper id. Entries stay after a paper is replaced or deleted; what shuts them
    // off is that their id leaves the onboarding's list, which the content route checks before it
    // looks here.
    const papers = new Map<string, File>();
    const receiving = new Map<string, ReceivingDetails>();
    // How often each account has submitted successfully. Review reads it to tell the first attempt
    // from later ones, so it must be raised before the review runs.
    const submissions = new Map<string, number>();
    const diagnostics: unknown[] = [];

    // Timers and actions know an account only by its id, without a request to read it from. If no
    // account is found, an object with nothing but the id stands in.
    const named = (accountId: string) => applicantOf(accountNamed(accountId) ?? { id: accountId });

    // Every change to the application, its papers or the receiving details passes through here.
    // PENDING is locked without exception. APPROVED is locked too, unless a correctionTarget is
    // set, which is how a correction reopens an approved application. DRAFT, REJECTED and
    // NEEDS_CHANGES stay open.
    const expectEditable = (accountId: string) => {
      const { applicationStatus, correctionTarget } = named(accountId).profile;
      const isClosed = applicationStatus === 'APPROVED' && !correctionTarget;
      if (applicationStatus === 'PENDING' || isClosed) {
        throw new Refusal(409, 'APPLICATION_LOCKED', '资料审核期间或通过后不能修改');
      }
    };

    /* The application and its papers. */

    const saveApplication = async (c: Context, applicationStatus?: ApplicationStatus) => {
      const { id } = accountOf(c);
      expectEditable(id);
      const { profile } = applicantOf(accountOf(c));
      const isNew = profile.applicationStatus === 'NOT_APPLIED';
      // Saving a draft moves only NOT_APPLIED to DRAFT. A REJECTED or NEEDS_CHANGES application
      // keeps its status while it is being edited, until a submission passes PENDING.
      const status = applicationStatus ?? (isNew ? 'DRAFT' : profile.applicationStatus);
      const cleared = { heightCm: null, weightKg: null };
      // The order of the spreads decides. Height and weight start as null, so leaving them out of
      // the body clears them, while a value in the body wins. The status comes last, so a body
      // can't set it.
      return change(id, { ...cleared, ...(await c.req.json()), applicationStatus: status }).profile;
    };

    api.patch('/worker/profile/application-draft', async (c) => succeed(c, await saveApplication(c)));
    api.post('/worker/profile/application-submit', async (c) => {
      const { id } = accountOf(c);
      // Papers and receiving details are checked against what earlier requests saved, before this
      // body is stored. A refusal with 422 therefore leaves the application as it was.
      const { certification, receivingAccount } = named(id).onboarding;
      const isPaperMissing = certification?.documentTypes?.some(
        (type) =>
          type.isRequired && !certification.documents?.some((paper) => paper.documentType === type.code),
      );
      if (isPaperMissing || !receivingAccount?.detailsReadyForReview) {
        throw new Refusal(422, 'APPLICATION_INCOMPLETE', '资料尚未填写完整');
      }
      // This also refuses a locked application, and it does so before the count and the timer
      // below: a second submission during review neither counts nor plans another review.
      await saveApplication(c, 'PENDING');
      submissions.set(id, (submissions.get(id) ?? 0) + 1);
      byItself(decisionMs, () => review(id));
      const submitted = { submittedAt: now().toISOString(), rejectionReason: null, correctionTarget: null };
      return succeed(c, change(id, submitted).profile);
    });

    // Reads the present papers, lets edit build a new list from them and writes that back beside
    // the rest of the certification. With no certification yet, edit gets an empty list.
    const changePapers = (
      accountId: string,
      edit: (documents: readonly Paper[]) => readonly Paper[],
    ): Onboarding => {
      expectEditable(accountId);
      const { certification } = named(accountId).onboarding;
      const documents = [...edit(certification?.documents ?? [])];
      return change(accountId, {}, { certification: { ...certification, documents } }).onboarding;
    };

    api.post('/worker/profile/certification-documents/:code', async (c) => {
      const { file } = await c.req.parseBody();
      if (!(file instanceof File)) throw new Refusal(422, 'IMAGE_REQUIRED', '请选择图片');
      const documentType = c.req.param('code');
      const id = randomUUID();
      papers.set(id, file);
      // One paper per type: the old one of the same type is filtered out before the new one is
      // appended. Each upload gets a fresh id, so the new picture also has a new address.
      return succeed(
        c,
        changePapers(accountOf(c).id, (documents) => [
          ...documents.filter((paper) => paper.documentType !== documentType),
          { id, documentType },
        ]),
      );
    });
    api.delete('/worker/profile/certification-documents/:id', (c) =>
      succeed(
        c,
        changePapers(accountOf(c).id, (documents) => documents.filter(({ id }) => id !== c.req.param('id'))),
      ),
    );
    api.get('/worker/profile/certification-documents/:id/content', async (c) => {
      const { certification } = applicantOf(accountOf(c)).onboarding;
      // The id must be among the caller's own papers. Somebody else's paper gets the same 404 as
      // one that doesn't exist.
      const isOwn = certification?.documents?.some(({ id }) => id === c.req.param('id'));
      const paper = isOwn && papers.get(c.req.param('id'));
      if (!paper) throw new Refusal(404, 'NOT_FOUND', '图片不存在');
      return c.body(await paper.arrayBuffer(), 200, { 'Content-Type': paper.type });
    });

    /** Whoever says nothing about themselves is refused, and everybody is asked for a better photo once. */
    const review = (accountId: string) => {
      const { applicationStatus, introduction } = named(accountId).profile;
      // An action may have decided in the meantime, and then the timer must not overturn it.
      if (applicationStatus !== 'PENDING') return;
      // With an introduction, submission 1 ends in a request for correction and submission 2 in
      // approval. A refused submission counts as well: refused at 1, the next one is number 2 and
      // goes straight to approval. The actions are declared further down, which works because they
      // are read only when the review runs.
      if (!introduction) actions.refuse(accountId);
      else if (submissions.get(accountId) === 1) actions.requestCorrection(accountId);
      else actions.approve(accountId);
    };

    /* The account that money goes to. */

    api.get('/public/receiving/bank-options', (c) =>
      succeed(c, { items: bankNames.map((name) => ({ name })) }),
    );
    // Somebody who has saved nothing yet still gets details, with selfEmployed set to true; a
    // saved value replaces that default.
    api.get('/worker/profile/receiving-details', (c) =>
      succeed(c, {
        subjectType: 'ENTERPRISE',
        details: { selfEmployed: true, ...receiving.get(accountOf(c).id) },
      } satisfies WireOf<typeof WorkerReceivingDetailsModel>),
    );

    const saveReceiving = async (c: Context) => {
      const { id } = accountOf(c);
      expectEditable(id);
      const details: ReceivingDetails = await c.req.json();
      // Later spreads win: the body over what was saved before, and what regionNames returns for
      // the district over both. Fields the body leaves out keep their saved values.
      receiving.set(id, { ...receiving.get(id), ...details, ...regionNames(details.districtCode ?? '') });
      const { receivingAccount } = named(id).onboarding;
      // Any successful save sets the flag, a draft included, and submitting the application
      // depends on it.
      return change(id, {}, { receivingAccount: { ...receivingAccount, detailsReadyForReview: true } });
    };
    api.patch('/worker/profile/receiving-draft', async (c) =>
      succeed(c, (await saveReceiving(c)).onboarding),
    );
    api.patch('/worker/profile/receiving-details', async (c) => {
      const { id } = accountOf(c);
      // Saving has to come first. On an approved application only the correctionTarget lets the
      // save through, and the next line clears it, which locks the application again.
      await saveReceiving(c);
      change(id, { correctionTarget: null, rejectionReason: null });
      return succeed(c, openAccounts(id).onboarding);
    });

    /** The bank opens the account first, then the wallets report the merchant. */
    const openAccounts = (accountId: string) => {
      byItself(decisionMs, () => actions.openAccounts(accountId));
      // Replaces the whole receivingAccount, so binding and wallet results of an earlier account
      // are gone, and drops any WeChat code that was showing. The action of the same name
      // completes the opening later.
      return change(accountId, {}, { receivingAccount: openingAccount, wechatConfirmation: null });
    };

    /* The wallets. */

    const showWechatCode = (accountId: string, merchantConfirmStatus: string | undefined) => {
      // Built from the end of the account id, so it stays the same through all the steps: an id
      // ending in 1234 gives DEMO1234. The status is part of the coded address, which makes each
      // step's address different.
      const merchantConfirmNo = `DEMO${accountId.slice(-4)}`;
      const code = qrPicture(`https://pay.weixin.qq.com/demo/${merchantConfirmNo}/${merchantConfirmStatus}`);
      byItself(decisionMs, () => {
        const { wechatConfirmation } = named(accountId).onboarding;
        // Scans only if the code of this step still shows. Had an action confirmed it already, the
        // late timer would otherwise confirm the following step as well.
        if (wechatConfirmation?.merchantConfirmStatus === merchantConfirmStatus)
          actions.scanWechat(accountId);
      });
      const qrCode = `data:image/png;base64,${code.toString('base64')}`;
      return change(
        accountId,
        {},
        { wechatConfirmation: { merchantConfirmNo, merchantConfirmStatus, qrCode } },
      );
    };

    api.post('/worker/profile/receiving-account/wechat-confirmation/:step{apply|refresh}', (c) => {
      const { id } = accountOf(c);
      const { receivingAccount, wechatConfirmation } = named(id).onboarding;
      if (receivingAccount?.configBindingStatus !== 'SUCCEEDED') {
        throw new Refusal(409, 'ACCOUNT_NOT_READY', '收款账户尚未开通，请稍后再试');
      }
      // Only an apply without a running confirmation shows the first code. A repeated apply and
      // every refresh just read the present state, so neither starts a second timer.
      const isNew = c.req.param('step') === 'apply' && !wechatConfirmation?.merchantConfirmNo;
      return succeed(c, (isNew ? showWechatCode(id, wechatSteps[0]) : named(id)).onboarding);
    });

    api.patch('/worker/profile/receiving-account/alipay/sync', (c) => {
      const { id } = accountOf(c);
      const { alipayReceiving } = named(id).onboarding;
      const { canApply, applicationCreated } = alipayReceiving?.confirmation ?? {};
      // The first sync after the account has opened creates the application and its code. Before
      // that canApply is unset, and afterwards applicationCreated is true, so other calls only
      // read.
      if (!canApply || applicationCreated) return succeed(c, named(id).onboarding);
      byItself(decisionMs, () => actions.scanAlipay(id));
      const confirmation = { applicationCreated: true, qrCode: `${alipayCodes}?code=${id}` };
      return succeed(c, change(id, {}, { alipayReceiving: { ...alipayReceiving, confirmation } }).onboarding);
    });

    // The browser's host asks its own site for what others answer: first a link, then the picture behind it.
    site.get('/foreign', (c) => {
      const address = c.req.query('url') ?? '';
      if (address.startsWith(alipayCodes)) {
        const location = `${alipayPictures}${new URL(address).searchParams.get('code')}.png`;
        // The answer itself is always 200; what the foreign host would have said travels in the
        // Foreign-Status and Foreign-Location headers. The link leads to a picture address, which
        // comes back to this route as the next url.
        return c.body(null, 200, { 'Foreign-Status': '302', 'Foreign-Location': location });
      }
      if (!address.startsWith(alipayPictures)) return c.body(null, 200, { 'Foreign-Status': '404' });
      return c.body(new Uint8Array(qrPicture(address)), 200, {
        'Foreign-Status': '200',
        'Content-Type': 'image/png',
      });
    });

    /** Tells the account's apps once all that the platform asks for is there. */
    const confirm = (accountId: string, confirmed: Partial<Onboarding>) => {
      // The write comes first because readiness is judged on the merged result. Whichever wallet
      // confirms last finds the other's authorization there and turns the flag on.
      const { onboarding } = change(accountId, {}, confirmed);
      const isReady =
        onboarding.receivingAccount?.wechatConfirmationResult === 'AUTHORIZED' &&
        onboarding.alipayReceiving?.confirmation?.authorized === true;
      change(accountId, {}, { receivingChannelsReady: isReady });
    };

    /* The promise on video. */

    const takeVideo = (accountId: string): CommitmentVideo => {
      // Both ways of handing in a video end here. The earlier fields stay, but a previous
      // rejection reason is wiped, and the approval is planned anew.
      const { commitmentVideo } = named(accountId).onboarding;
      byItself(decisionMs, () => actions.approveVideo(accountId));
      const submitted = { ...commitmentVideo, status: 'PENDING_REVIEW', rejectionReason: null };
      change(accountId, {}, { commitmentVideo: submitted });
      return submitted;
    };
    const decideVideo = (accountId: string, decision: CommitmentVideo) => {
      const { commitmentVideo } = named(accountId).onboarding;
      // A decision counts only while the video waits. If it was refused by an action, the planned
      // approval arrives later and changes nothing.
      if (commitmentVideo?.status !== 'PENDING_REVIEW') return;
      change(accountId, {}, { commitmentVideo: { ...commitmentVideo, ...decision } });
    };

    api.get('/worker/profile/commitment-video', (c) =>
      succeed(c, applicantOf(accountOf(c)).onboarding.commitmentVideo),
    );
    api.post('/worker/profile/commitment-video', async (c) => {
      const { file } = await c.req.parseBody();
      if (!(file instanceof File)) throw new Refusal(422, 'VIDEO_REQUIRED', '请录制视频');
      return succeed(c, takeVideo(accountOf(c).id));
    });
    takeUploads('/worker/profile/commitment-video/uploads', (_, c) => takeVideo(accountOf(c).id));
    api.post('/worker/profile/commitment-video/diagnostics', async (c) => {
      accountOf(c);
      // Reports of all accounts go into one list in the order they arrive. The diagnostics action
      // hands out this very array, not a copy.
      diagnostics.push(await c.req.json());
      return succeed(c, { recorded: true });
    });

    const actions = {
      approve: (accountId: string) => {
        // Undefined when no known technician has this account id. The approval goes through all
        // the same, just without a number.
        const workerNo = technicians.find((technician) => technician.accountId === accountId)?.workerNo;
        const cleared = { rejectionReason: null, correctionTarget: null };
        // Clearing correctionTarget together with setting APPROVED is what locks the application.
        change(accountId, { ...cleared, applicationStatus: 'APPROVED', workerNo });
        openAccounts(accountId);
      },
      refuse: (accountId: string, rejectionReason = '请补充个人介绍，说明擅长的项目后重新提交') => {
        change(accountId, { applicationStatus: 'REJECTED', rejectionReason });
      },
      /** Also of an approved application, when the bank refuses what was filled in. */
      requestCorrection: (
        accountId: string,
        correctionTarget: CorrectionTarget = 'CERTIFICATION',
        rejectionReason = '健康证照片反光，看不清有效期，请重新拍摄',
      ) => {
        // An approved technician stays APPROVED while correcting; the target alone reopens
        // editing. Anybody else moves to NEEDS_CHANGES. The defaults are the ones review uses.
        const isApproved = named(accountId).profile.applicationStatus === 'APPROVED';
        const applicationStatus = isApproved ? 'APPROVED' : 'NEEDS_CHANGES';
        change(accountId, { applicationStatus, correctionTarget, rejectionReason });
      },
      // Gives what the wallet routes wait for: configBindingStatus for WeChat, canApply for
      // Alipay. An earlier Alipay confirmation is overwritten.
      openAccounts: (accountId: string) => {
        change(
          accountId,
          {},
          {
            receivingAccount: openAccount,
            alipayReceiving: { enabled: true, reportStatus: 'SUCCEEDED', confirmation: { canApply: true } },
          },
        );
      },
      /** The technician has confirmed the code that shows, and the next one appears, if there is one. */
      scanWechat: (accountId: string) => {
        const { wechatConfirmation, receivingAccount } = named(accountId).onboarding;
        // CONTACT_CONFIRM is at 0, so 1 follows, LEGAL_CONFIRM. AUDIT_PASS is at 2, and 3 equals
        // the length, so the confirmation is complete. With no code showing, indexOf gives -1 and
        // the first step is shown.
        const next = wechatSteps.indexOf(String(wechatConfirmation?.merchantConfirmStatus)) + 1;
        if (next < wechatSteps.length) return void showWechatCode(accountId, wechatSteps[next]);
        const authorized = { wechatConfirmationStatus: 'SUCCEEDED', wechatConfirmationResult: 'AUTHORIZED' };
        confirm(accountId, {
          receivingAccount: { ...receivingAccount, overallStatus: 'READY', ...authorized },
          wechatConfirmation: null,
        });
      },
      scanAlipay: (accountId: string) => {
        const { alipayReceiving } = named(accountId).onboarding;
        // Replaces the confirmation as a whole, so the code is no longer part of it once it has
        // been scanned.
        const confirmation = { applicationCreated: true, authorized: true };
        confirm(accountId, { alipayReceiving: { ...alipayReceiving, confirmation } });
      },
      approveVideo: (accountId: string) => decideVideo(accountId, { status: 'APPROVED' }),
      refuseVideo: (accountId: string, rejectionReason = '没有读完承诺内容，请完整朗读') =>
        decideVideo(accountId, { status: 'REJECTED', rejectionReason }),
      diagnostics: () => diagnostics,
    };
    return { actions };
  },
} satisfies Area;

type Paper = NonNullable<NonNullable<NonNullable<Onboarding['certification']>['documents']>[number]>;

/**
 * detailsReadyForReview stays true because this object replaces the old one; without it,
 * submitting the application again would be refused.
 */
const openingAccount: Onboarding['receivingAccount'] = {
  detailsReadyForReview: true,
  overallStatus: 'PROCESSING',
  accountOpenStatus: 'PROCESSING',
};

/**
 * The bank's part is finished, yet overallStatus remains PROCESSING until the last WeChat step
 * sets it to READY.
 */
const openAccount: Onboarding['receivingAccount'] = {
  ...openingAccount,
  accountOpenStatus: 'SUCCEEDED',
  merchantReportStatus: 'SUCCEEDED',
  configBindingStatus: 'SUCCEEDED',
  externalSubMerchantNo: '1600000004',
};
