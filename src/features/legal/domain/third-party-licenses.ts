/** Third-party works whose licences ship with the app. The build adds their texts. */
export const thirdPartyLicenses = [
  { name: 'Lucide', text: 'assets/legal/lucide-icons-license.txt' },
  { name: 'SQLite3 Multiple Ciphers', text: 'assets/legal/sqlite-ciphers-license.txt' },
  { name: 'Apache License 2.0', text: 'assets/legal/apache-license.txt' },
  { name: 'Opus', text: 'assets/legal/opus-license.txt' },
  { name: 'DuderuPrice', text: 'assets/legal/duderu-price-notice.txt' },
] as const;
