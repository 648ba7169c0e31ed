import { lenient, list, mapped, record, text, withDefault } from './json/index.ts';

const published = withDefault(text, '未公示');
const imagePath = lenient(text);

/** What a technician's public page shows of the licence and the certificates. */
export const workerQualificationDisclosureModel = (apiBase: string) =>
  mapped(
    record({
      businessLicense: record({
        enterpriseName: published,
        creditCode: published,
        enterpriseType: published,
        registeredAddress: published,
        businessScope: published,
        validPeriod: published,
        imagePath,
      }),
      professionalCertificates: list(record({ imagePath })),
    }),
    ({ businessLicense: license, professionalCertificates }) => {
      const imageUrl = (path = '') => (path.startsWith('/public/workers/') ? apiBase + path : undefined);
      return {
        businessLicenseFields: [
          { label: '经营主体名称', value: license.enterpriseName },
          { label: '统一社会信用代码', value: license.creditCode },
          { label: '主体类型', value: license.enterpriseType },
          { label: '登记住所', value: license.registeredAddress },
          { label: '经营范围', value: license.businessScope },
          { label: '营业期限', value: license.validPeriod },
        ],
        businessLicenseImageUrl: imageUrl(license.imagePath),
        professionalCertificateImageUrls: professionalCertificates
          .map((certificate) => imageUrl(certificate.imagePath))
          .filter((url) => url !== undefined),
      };
    },
  );
