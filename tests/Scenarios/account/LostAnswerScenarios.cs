using System.Collections;
using Orvane.Service;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Scenarios;

/// <summary>What follows from a change, when its answer was lost, the player has given it up, and the account is loaded again.</summary>
public sealed class LostAnswerScenarios : IDisposable
{
    private const int Sword = 100200;
    private const int PaidDraw = 1005;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Every_change_ends_as_if_its_answer_had_come()
    {
        var answered = Play(scenario, losesAnswers: false);
        using var other = new Scenario();
        Assert.Equal(answered, Play(other, losesAnswers: true));
    }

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

    /// <summary>Changes one thing after the other, and tells what the account has, and has done, after each.</summary>
    private static List<string> Play(Scenario scenario, bool losesAnswers)
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: Equip);
        long account = player.Account.a_lSerialNO;
        List<string> states = [State()];
        foreach (var (call, change) in Changes(player))
        {
            // The same luck for both.
            scenario.Rig(() => true);
            if (losesAnswers)
                player.LoseAnswer(scenario.Switches, call, () => player.Account.Start(change())).LoadAgain();
            else
                player.Run(change());
            player.Run(player.Account.DoAPI_MISSIONS_UPDATE(null));
            player.Idle();
            player.AssertInSync();
            states.Add($"{call} {State()}");
        }

        return states;

        string State() => scenario.InService(service =>
        {
            KQ_ResourceType[] kinds =
                [KQ_ResourceType.gold, KQ_ResourceType.odin, .. Enumerable.Range(0, 5).Select(kind => KQ_ResourceType.fire_halcon + kind)];
            var ledger = new Ledger(service, account, "");
            return string.Join(' ', [
                .. kinds.Select(kind => $"{kind}:{ledger.Amount(kind)}"),
                $"items:{Items.Of(service.Db, account).Count}",
                .. Missions.Read(service.Db, account).Where(one => one.Progress > 0)
                    .Select(one => $"{one.Id}:{one.Progress}{one.Complete}"),
            ]);
        });
    }

    private static void Equip(Hero hero, Ledger ledger)
    {
        (KQ_ItemGradeType Grade, int Level)[] pieces =
        [
            (KQ_ItemGradeType.normal, 1), (KQ_ItemGradeType.normal, 2), (KQ_ItemGradeType.normal, 20), (KQ_ItemGradeType.normal, 20),
            (KQ_ItemGradeType.normal, 20),
        ];
        foreach (var (grade, level) in pieces)
        {
            var piece = Items.Make(KQ_ItemData.GetItemData(Sword)!, grade);
            piece.a_iUpgrade = level;
            ledger.Grant(hero, piece);
        }

        ledger.Pay(KQ_ResourceType.gold, 50_000_000);
        ledger.Pay(KQ_ResourceType.odin, 10_000);
        for (int element = 0; element < 5; element++)
            ledger.Pay(KQ_ResourceType.fire_halcon + element, 10_000);
        ledger.Send(new Mail("text_key_mail_friendship", KQ_ResourceType.gold, 5000));
        Hold(hero, new HeldMission(102000, 10001, true, false, 0, 4));
        var force = hero.Record.a_vAncientForce!;
        force.a_eRegPart = AncientSets.AllParts;
        for (int material = 0; material < force.a_lResources.Length; material++)
            force.a_lResources[material] += (int)force.Lacks(material);
    }

    private static IEnumerable<(KQ_API Call, Func<IEnumerator> Change)> Changes(Player player)
    {
        var account = player.Account;
        long[] Swords(int level) => [.. account.GetCharacterDB()!.a_vITEMs
            .Where(item => item.a_vItemData!.a_iID == Sword && item.a_iUpgrade == level).Select(item => item.a_lGUID)];

        yield return (KQ_API.kq_item_grow, () => account.DoAPI_ITEM_GROW(
            false, false, Swords(2)[0], 1, [Swords(1)[0], .. new long[Growth.MostMaterials - 1]]));
        yield return (KQ_API.kq_item_mix, () => account.DoAPI_ITEM_MIX(Swords(20)[0], Swords(20)[1]));
        yield return (KQ_API.kq_item_advance, () => account.DoAPI_ITEM_ADVANCE(Swords(20)[0]));
        yield return (KQ_API.kq_shop_purchase, () => account.DoAPI_SHOP_PURCHASE(PaidDraw, null));
        yield return (KQ_API.kq_mystery_reward, () => account.DoAPI_MYSTERY_LOAD_REWARD(
            KQ_MysteryBoxCtrl.EntryOf(KQ_MysteryBoxPriceType.Odin)!.a_iID));
        yield return (KQ_API.kq_mail_getreward, () =>
        {
            KQ_MailMGR.a_inst.Select(KQ_MailMGR.a_inst.a_vMail);
            return account.DoAPI_MAIL_GETREWARD(null, null);
        });
        yield return (KQ_API.kq_mission_getreward, () => account.DoAPI_MISSION_GETREWARD(
            player.Missions.GetMission(102000)!, KQ_MissionCtrl.NoElement, () => { }));
        yield return (KQ_API.kq_save_liberate_ancient, () => account.DoAPI_SAVE_LIBERATE_ANCIENT(
            account.GetCharacterDB()!.a_vAncientForce!.a_iSetGroupID, null));
        yield return (KQ_API.kq_inven_levelup, () => account.DoAPI_INVEN_LEVELUP(null));
    }

    private static KQ_CharacterDB? Seen(Player viewer, long id) => viewer.Town.FindCHAR(id)?.a_vCharacterDB;

    private static void Hold(Hero hero, params HeldMission[] missions) =>
        Array.ForEach(missions, one => Missions.Store(hero.Service.Db, hero.Account, one));
}
