/*
 * Has the test platform reset before each test runs.
 */
import { resetTestPlatform } from './reset';

beforeEach(resetTestPlatform);
