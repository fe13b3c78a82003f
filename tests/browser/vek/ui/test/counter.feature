Feature: Counting

  Background:
    Given I start the counter

  Scenario Outline: Pressing
    When I press <times> times
    And on the counter: I press once more
    Then the counter shows <shown>

    Examples:
      | times | shown |
      | 0     | 1     |
      | 2     | 3     |

  Scenario: Adding up
    When I add
      | 2 |
      | 5 |
    Then the counter shows 7

  Scenario: Miscounting
    Then the counter shows 9

  Scenario: Unheard of
    When I do a handstand
    Then the counter shows 9

  @wip
  Scenario: Unfinished
    When I do a handstand
