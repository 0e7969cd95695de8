using Orvane.Service;
using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Scenarios;

/// <summary>
/// Starts a new player with an empty folder, and plays one round of every mode. The test may read any state, but acts
/// only by taps and keys, apart from the command "raise" and changes of the clock.
/// </summary>
public sealed partial class FullPlaythroughScenario : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown;

    // Mission conditions that take longer than one round, or belong to no mode. Other scenarios test them.
    private static readonly KQ_MissionConditionType[] ConditionsTestedElsewhere =
    [
        warzone_try,
        battlefield_item_acquisition,
        arena_winstreak,
        tribute_use,
        ancient_active_liberate,
        ancient_category_passive_liberate,
        liberate_ancient_item_acquisition,
        earn_weapon,
        earn_subweapon,
        earn_armor,
        earn_accessory,
        dailymission_complete,
        weeklymission_complete,
        challenge_complete,
    ];

    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true })
    {
        AutomaticPopups = AutomaticPopups.Everything,
    };
    private readonly HashSet<KQ_StageType> playedModes = [];
    private Player ada = null!;

    private KQ_CharacterDB Hero => ada.Account.GetCharacterDB()!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_new_player_can_play_every_mode_and_missions_count_everything()
    {
        PlaySteps(IntroAndTutorials, FirstRewards, Bag, Skills, Shop, Mail, Friend);

        // The other modes need a higher level, which would take weeks. Challenges normally count one after another, but
        // here all of them must count.
        RaiseToLevel60();
        ActivateAllChallenges();
        PlaySteps(Guild, Smithy, Draws, Gift, BoostedStage, DailyDungeon, Tower, PartyRaid, Arena, Training, Territory);
        PlaySteps(Melee, FreeFight, Battlefield, Sale, Trial, Plunder, Duels, LiveRaid);

        // The game also starts with an account that has seen everything.
        PlaySteps(Restart);

        // No mode is missing. These two values of the enum are no modes.
        var allModes = Enum.GetValues<KQ_StageType>().Except([KQ_StageType.count, KQ_StageType.mercenary]);
        Assert.Equal(allModes, playedModes.Order());

        // Each mission has a condition, such as "kill monsters". All these modes together have met each of them.
        Assert.Empty(FindUncountedConditions());
    }

    /// <summary>Sends a command to the service. The game knows the new level when it starts again.</summary>
    private void RaiseToLevel60()
    {
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "raise Ada 60");
        PlaySteps(Restart);
    }

    /// <summary>Returns the conditions that have counted nothing in any mission, except for rare ones.</summary>
    private IEnumerable<KQ_MissionConditionType> FindUncountedConditions()
    {
        var allMissions = ada.Missions.Missions;
        var missionsWithProgress = allMissions.Where(mission => mission.a_iProgressValue > 0);
        return ConditionsOf(allMissions).Except(ConditionsOf(missionsWithProgress)).Except(ConditionsTestedElsewhere);
    }

    private static IEnumerable<KQ_MissionConditionType> ConditionsOf(IEnumerable<KQ_MissionBase> missions) =>
        missions
            .Select(mission => mission.a_vMissionData.a_vProgressCondition)
            .OfType<KQ_MissionConditionData>()
            .Select(condition => condition.a_eConditionType);

    /// <summary>
    /// Plays the steps, each of which begins and ends in town. After each one, the account must still be the same as in
    /// the service.
    /// </summary>
    private void PlaySteps(params Action[] steps)
    {
        foreach (var step in steps)
        {
            try
            {
                step();
                ada.ArriveInTown().AssertSameDataAsService();
                ada.Picture($"after_{step.Method.Name}");
            }
            catch (TestFailure failure)
            {
                throw new TestFailure($"In the step {step.Method.Name}: {failure}");
            }
        }
    }

    private void Restart() => ada = scenario.RestartGame(ada).ReturnToTown();

    /// <summary>
    /// Activates all challenges at once, to check that each action is counted. Normally they count one after another,
    /// which takes weeks.
    /// </summary>
    private void ActivateAllChallenges()
    {
        // A challenge counts only after the one that this property names.
        var previousChallenge = typeof(KQ_MissionData).GetProperty(nameof(KQ_MissionData.a_iLinkMission))!;
        foreach (var challenge in ada.Missions.GetMissionBase(KQ_MissionType.challenge))
            previousChallenge.SetValue(challenge.a_vMissionData, 0);
    }

    /// <summary>
    /// Taps the buttons one after another. Waits for each button to appear, and for the screen to react.
    /// </summary>
    private void Tap(params string[] buttons)
    {
        foreach (string button in buttons)
        {
            ada.WaitFor(
                () => ada.CanTap(button),
                Player.FramesToAScene,
                Player.FightFrameSeconds,
                $"a chance to tap \"{button}\""
            );
            ada.WaitUntilIdle().Tap(button);
        }

        ada.WaitUntilIdle();
    }

    /// <summary>Presses Escape until the condition is true. Fails if that takes too many presses.</summary>
    private void EscapeUntil(Func<bool> condition)
    {
        for (int pressCount = 0; !ada.WaitUntilIdle().InGame(condition); pressCount++)
        {
            if (pressCount == 20)
                ada.Fail("Escape does not lead on");
            ada.PressEscape();
        }
    }

    private void EscapeToTown() => EscapeUntil(() => Scenes.Current == Town);
}
