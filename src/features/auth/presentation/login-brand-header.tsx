import logo from '#assets/branding/corvane-login-logo.svg';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './login-brand-header.module.css';

/** Greets the person at the top of the sign-in pages. */
export function LoginBrandHeader() {
  return (
    <header className={styles.header}>
      <img className={styles.logo} src={logo} alt="" width={72} height={72} />
      <CorvaneText as="h1" className={styles.welcome}>
        欢迎来到澜栖汇
      </CorvaneText>
      <CorvaneText as="p" className={styles.promise}>
        安心上门服务，让放松离你更近
      </CorvaneText>
    </header>
  );
}
