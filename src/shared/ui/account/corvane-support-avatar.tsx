import picture from '#assets/chat/corvane-support-avatar.svg';

/** The face of customer support. */
export const CorvaneSupportAvatar = ({ size = 40 }: { size?: number }) => (
  <img
    src={picture}
    width={size}
    height={size}
    style={{ flex: 'none', borderRadius: '50%', objectFit: 'cover' }}
    alt="澜栖汇客服头像"
  />
);
