using Orvane.Service;
using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Scenarios;

/// <summary>
/// Plays one player from an empty folder through a round of every mode. The test may read any state, but acts only by
/// taps and keys, apart from the command "raise" and changes of the clock. Every step begins and ends in town.
/// </summary>
public sealed partial class FullPlaythroughScenario : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown;

    // Conditions that take longer than one round or belong to no mode. The scenarios of their own features test them.
    private static readonly KQ_MissionConditionType[] CountedElsewhere =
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
        Meets = Meets.Everything,
    };
    private readonly HashSet<KQ_StageType> played = [];
    private Player ada = null!;

    private KQ_CharacterDB Hero => ada.Account.GetCharacterDB()!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_new_player_can_play_every_mode()
    {
        Live(IntroAndLessons, FirstRewards, Bag, Skills, Shop, Mail, Friend);
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "raise Ada 60");
        Live(Restart);

        LetEveryChallengeCount();
        Live(Guild, Smithy, Draws, Gift, BoostedStage, DailyDungeon, Tower, PartyRaid, Arena, Training, Territory);
        Live(Melee, FreeFight, Battlefield, Sale, Trial, Plunder, Duels, LiveRaid);
        Live(Restart);

        Assert.Equal(
            Enum.GetValues<KQ_StageType>().Except([KQ_StageType.count, KQ_StageType.mercenary]),
            played.Order()
        );
        Assert.Empty(
            KindsOf(ada.Missions.Missions)
                .Except(CountedElsewhere)
                .Except(KindsOf(ada.Missions.Missions.Where(mission => mission.a_iProgressValue > 0)))
        );

        static IEnumerable<KQ_MissionConditionType> KindsOf(IEnumerable<KQ_MissionBase> missions) =>
            missions
                .Select(mission => mission.a_vMissionData.a_vProgressCondition)
                .OfType<KQ_MissionConditionData>()
                .Select(condition => condition.a_eConditionType);
    }

    private void Live(params Action[] steps)
    {
        foreach (var step in steps)
        {
            try
            {
                step();
                ada.SettleInTown().AssertInSync();
                ada.Picture($"after_{step.Method.Name}");
            }
            catch (TestFailure failure)
            {
                throw new TestFailure($"In the step {step.Method.Name}: {failure}");
            }
        }
    }

    private void Restart() => ada = scenario.Restart(ada).ReturnToTown();

    /// <summary>
    /// Activates all challenges at once, to check that each action is counted. Normally they count one after another,
    /// which takes weeks.
    /// </summary>
    private void LetEveryChallengeCount() =>
        ada
            .Missions.GetMissionBase(KQ_MissionType.challenge)
            .ForEach(challenge =>
                typeof(KQ_MissionData)
                    .GetProperty(nameof(KQ_MissionData.a_iLinkMission))!
                    .SetValue(challenge.a_vMissionData, 0)
            );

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
                Player.FightFrame,
                $"a chance to tap \"{button}\""
            );
            ada.Idle().Tap(button);
        }

        ada.Idle();
    }

    private void EscapeUntil(Func<bool> done)
    {
        for (int presses = 0; !ada.Idle().Ask(done); presses++)
        {
            if (presses == 20)
                ada.Fail("Escape does not lead on");
            ada.Back();
        }
    }

    private void EscapeToTown() => EscapeUntil(() => Scenes.Current == Town);
}
