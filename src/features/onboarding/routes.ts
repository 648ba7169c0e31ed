/*
 * Pairs each page of the technician's application with an opener that pushes it under a fixed
 * route name. Every page module sits behind a dynamic import inside a callback, so importing these
 * routes doesn't import the pages themselves. An opener calls its lazy page to get the element,
 * then hands back whatever the navigator's push returns.
 */
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

/** Where whoever wants to work as a technician stands, and what comes next. */
export const workerApplicationPage = lazyPage(() =>
  import('./presentation/worker-application-page.tsx').then((module) => module.WorkerApplicationPage),
);
/**
 * The page is exported as well, so it can also be shown without being pushed.
 */
export const openWorkerApplication = (navigator: Navigator) =>
  navigator.push(workerApplicationPage(), { name: 'workerApplication' });

/**
 * Not exported: other modules reach this page through its opener.
 */
const basicInfoPage = lazyPage(() =>
  import('./presentation/worker-basic-info-page.tsx').then((module) => module.WorkerBasicInfoPage),
);
export const openBasicInfo = (navigator: Navigator) =>
  navigator.push(basicInfoPage(), { name: 'workerBasicInfo' });

const certificationPage = lazyPage(() =>
  import('./presentation/worker-certification-page.tsx').then((module) => module.WorkerCertificationPage),
);
export const openCertification = (navigator: Navigator) =>
  navigator.push(certificationPage(), { name: 'workerCertification' });

const receivingFormPage = lazyPage(() =>
  import('./presentation/worker-receiving-form-page.tsx').then((module) => module.WorkerReceivingFormPage),
);
export const openReceivingForm = (navigator: Navigator) =>
  navigator.push(receivingFormPage(), { name: 'workerReceivingForm' });

/**
 * The module and the route go by different names; the route is called merchantOpening.
 */
const merchantOpeningPage = lazyPage(() =>
  import('./presentation/worker-wechat-confirmation-page.tsx').then(
    (module) => module.WorkerWechatConfirmationPage,
  ),
);
/** How far the accounts are through which a technician receives money. */
export const openMerchantOpening = (navigator: Navigator) =>
  navigator.push(merchantOpeningPage(), { name: 'merchantOpening' });

const commitmentVideoPage = lazyPage(() =>
  import('./presentation/worker-commitment-video-page.tsx').then(
    (module) => module.WorkerCommitmentVideoPage,
  ),
);
export const openCommitmentVideo = (navigator: Navigator) =>
  navigator.push(commitmentVideoPage(), { name: 'commitmentVideo' });
