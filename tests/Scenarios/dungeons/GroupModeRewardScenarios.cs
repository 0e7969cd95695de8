using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Tests that two guild members who play group modes together get every reward that the game shows.</summary>
public sealed class GroupModeRewardScenarios : IDisposable
{
    private const int Trial = StageIds.Trial,
        Battlefield = StageIds.Battlefield,
        Boss = 10301;

    private static readonly int[] RaidBosses = [10101, 10201, 10301, 10401];

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });
    private Player ada = null!;
    private Player bo = null!;

    private Player[] Both => [ada, bo];

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Rewards_shown_in_group_modes_match_the_account_even_after_a_guild_kick()
    {
        scenario.AdvanceTo(18, 1);
        (ada, bo) = (Come("Ada", 0), Come("Bo", 1));
        LiveRaid();
        TrialWithExpulsion();
        scenario.AdvanceTo(19, 6);
        Fell(Battlefield, "battlefieldRewards", fame);
    }

    private void LiveRaid()
    {
        ada.GatherForRaid(inviteOnly: true).Tap("invitePlayers");
        ada.WaitAndTap("guild");
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        ada.WaitForText("Invited");
        ada.Back();
        bo.Agree("invites you to a Live Raid");
        ada.WaitAndTap("startRaid");
        ada.Agree("with 2 players");
        foreach (var player in Both)
        {
            player.WaitFor(
                () =>
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vDicCHARs.Count: 2 }
                    && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
                Player.FramesToAScene
            );
            player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        }

        long[] had = [.. Both.Select(GoldOf)];
        Array.ForEach(RaidBosses, Slay);
        foreach (var (player, before) in Both.Zip(had))
        {
            player.WaitFor(
                () => player.Stage.a_vResultUI.OrNull()?.a_eResult == KQ_StageResult.Perfect,
                2400,
                Player.FightFrame
            );
            player.Wait(4);
            player.Picture("raid_won");
            Assert.Equal(player.TextOf("gold"), $"{GoldOf(player) - before:N0}");
            player.LeaveStage().GoTo(KQ_Constant.m_strSceneTown).SettleInTown().AssertInSync();
        }
    }

    private void TrialWithExpulsion() => Fell(Trial, "valorRewards", ancient_token, () =>
        {
            var (guild, member) = (ada.Account.a_vGuildPersonalInfo.a_iGuildNo, bo.Account.a_lSerialNO);
            ada.Ask(() =>
                ada.Account.Start(
                    ada.Account.DoAPI_GUILD_SAVE_MEMBER(GuildMemberAction.Remove, guild, member, 0, 0, null)
                )
            );
            bo.WaitFor(() => bo.HasRead("Bo was kicked from the guild.") && bo.Account.a_vGuild == null);
            bo.Picture("expelled");
        });

    /// <summary>
    /// Brings both players into the stage, where they kill the boss, and collects its drops in the town.
    /// </summary>
    private void Fell(int stage, string store, KQ_ResourceType prize, Action? meanwhile = null)
    {
        Idle(ada.EnterStage(stage));
        long guest = bo.Account.a_lSerialNO;
        ada.Room.SendCS_FRIENDINVITE_REQ(guest);
        bo.Agree("invites you");
        bo.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true, a_vDicCHARs.Count: 2 },
            Player.FramesToAScene
        );
        Idle(bo);
        Assert.Equal(ada.Stage.a_vMainChar!.m_btTEAM, bo.Stage.a_vMainChar!.m_btTEAM);
        scenario.Advance(TimeSpan.FromSeconds(61));
        meanwhile?.Invoke();
        foreach (var player in Both)
        {
            player.WaitFor(() => Standing(player, Boss) != null, 3000, Player.FightFrame);
            int side = stage == Battlefield && player.Stage.a_vMainChar!.m_btTEAM == 0 ? -1 : 1;
            player.Strike(Standing(player, Boss)!, side * Standing(player, Boss)!.a_iMaxHP / (player == ada ? 4 : 1));
            player.Wait(0.5f);
        }

        foreach (var player in Both)
        {
            player.WaitFor(
                () => player.Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(prize) > 0,
                2400,
                Player.FightFrame
            );
            long told = player.Stage.a_vReinforceMaterialData!.a_DicLog[prize],
                held = player.Account.GetResources(prize);
            player.Back();
            player.WaitAndTap("exit");

            // During the fight, the kick from the guild was only announced in the chat.
            if (player == bo && meanwhile != null)
                player.Answer("text_key_guild_expelled", "text_key_ui_ok");
            player.SettleInTown().WaitAndTap(store);
            player.WaitAndTap("free");
            player.Agree("Collect now?");
            player.Agree("Drops collected.");
            player.WaitFor(() => player.Account.GetResources(prize) == held + told);
            player.Back();
            player.SettleInTown().AssertInSync();
        }
    }

    private void Slay(int boss)
    {
        ada.WaitFor(() => Standing(ada, boss) != null, 1200, Player.FightFrame);
        ada.Strike(Standing(ada, boss)!, Standing(ada, boss)!.a_iHP);
        ada.WaitFor(() => Standing(ada, boss) == null);
    }

    private Player Come(string name, byte slot) =>
        scenario.StartInTown(name, 30, slot, (hero, _) => Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn"));

    private long GoldOf(Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service => new Ledger(service, account, "").AmountOf(gold));
    }

    private static void Idle(Player player) => player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;

    private static KQ_UnitBase? Standing(Player player, int id) =>
        player.Stage.FindUnit<KQ_UnitBase>(id).OrNull() is { } unit && !unit.IsDie() ? unit : null;
}
