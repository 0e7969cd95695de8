using Orvane.Service;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Scenarios;

/// <summary>What follows from a change, when its answer was lost, the player has given it up, and the account is loaded again.</summary>
public sealed class LostAnswerScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_claimed_mission_moves_on_what_waited_for_it()
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(prepare: (hero, _) =>
        {
            long today = hero.Service.Now.Date.Ticks;
            Hold(
                hero, new(101, 101, false, false, today, 0), new(102, 102, true, false, today, 100),
                new(2001, 2001, true, true, 0, 0), new(2002, 2002, true, false, 0, 1230), new(2003, 2003, false, false, 0, 0),
                new(102000, 10001, true, false, 0, 4));
        });
        foreach (long guid in (long[])[102, 2002, 102000])
        {
            player.LoseAnswer(scenario.Switches, KQ_API.kq_mission_getreward, () => player.Account.Start(
                player.Account.DoAPI_MISSION_GETREWARD(player.Missions.GetMission(guid)!, KQ_MissionCtrl.NoElement, () => { })));
            player.LoadAgain();
        }

        var exploration = player.Missions.GetMission(102000)!;
        Assert.Equal(1, player.Missions.GetMission(daily, 101)!.a_iProgressValue);
        Assert.Equal(1230, player.Missions.GetMission(loop, 2003)!.a_iProgressValue);
        Assert.Equal((1, false, false), (exploration.a_iProgressValue, exploration.a_bComplete, exploration.a_bRewarded));
        player.AssertInSync();
    }

    [Fact]
    public void The_town_sees_the_gear_that_was_put_on()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        var character = ada.Account.GetCharacterDB()!;
        var (ring, id) = (character.GetGearItem(KQ_EquipPart.ring)!, ada.Account.a_lSerialNO);
        ada.WaitFor(() => Seen(bo, id) != null);
        Assert.NotNull(Seen(bo, id)!.GetGearItem(KQ_EquipPart.ring));

        ada.LoseAnswer(scenario.Switches, KQ_API.kq_item_equip, () =>
            ada.Account.Start(ada.Account.DoAPI_ITEM_EQUIP(true, 0, ring.a_lGUID)));
        ada.LoadAgain();
        bo.WaitFor(() => Seen(bo, id) is { } seen && seen.GetGearItem(KQ_EquipPart.ring) == null);
    }

    [Fact]
    public void A_hero_who_was_chosen_and_given_up_leaves_the_player_with_the_one_he_plays()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 20);
        player.SignIn().LoseAnswer(scenario.Switches, KQ_API.kq_create_char, () => player.Choose("saber").Tap("start"));
        player.Pass(0.5f);
        player.Back();
        player.SettleInTown().LoadAgain();

        Assert.Equal((0, 20), (player.Account.a_btSlotIndex, player.Account.GetCharacterDB()!.a_iLevel));
        Assert.Equal(1, player.Town.a_vMainChar!.a_vCharacterDB!.a_vClassData!.a_iID);
        player = scenario.Restart(player);
        player.Persist(() => Scenes.Current == KQ_Constant.m_strSceneTown && !KQ_ResMGR.a_inst.a_bIsSwitching);
        Assert.Equal(20, player.Account.GetCharacterDB()!.a_iLevel);
    }

    private static KQ_CharacterDB? Seen(Player viewer, long id) => viewer.Town.FindCHAR(id)?.a_vCharacterDB;

    private static void Hold(Hero hero, params HeldMission[] missions) =>
        Array.ForEach(missions, one => Missions.Store(hero.Service.Db, hero.Account, one));
}
