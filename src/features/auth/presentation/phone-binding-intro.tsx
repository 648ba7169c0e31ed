import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import styles from './phone-binding-intro.module.css';

/** Stands in for the greeting when a person has come with WeChat. */
export function PhoneBindingIntro() {
  return (
    <header>
      <span className={styles.seal}>
        <CorvaneIcon icon="check" size={28} />
      </span>
      <p className={styles.verified}>微信身份已验证</p>
      <h1 className={styles.title}>完善账号信息</h1>
      <p className={styles.reason}>
        绑定手机号后，可接收订单变动和账号安全提醒。也可以暂时跳过，稍后再补充。
      </p>
    </header>
  );
}
