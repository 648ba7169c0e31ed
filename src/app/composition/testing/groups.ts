import { people } from '#demo/people.ts';
import { applicantSteps } from './applicant-steps.ts';
import { customerOrderSteps } from './customer-order-steps.ts';
import { customerSteps, lastCustomerSteps } from './customer-steps.ts';
import { portalSteps } from './portal-steps.ts';
import { technicianSteps } from './technician-steps.ts';
import { workerOrderSteps } from './worker-order-steps.ts';
import { workerShowcaseSteps } from './worker-showcase-steps.ts';

/** Every command, by who uses it. A test goes through the steps of a group in their order, in one world. */
export const groups = [
  { person: people[0], steps: customerOrderSteps },
  { person: people[0], steps: [...customerSteps, ...lastCustomerSteps] },
  { person: people[0], steps: portalSteps },
  { person: people[2], steps: [...workerOrderSteps, ...workerShowcaseSteps] },
  { person: people[2], steps: technicianSteps },
  { person: people[3], steps: applicantSteps },
];
