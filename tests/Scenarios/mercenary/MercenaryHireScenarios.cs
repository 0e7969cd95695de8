using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests mercenaries. They wait in town until another player, the host, hires them for a trial or a raid. There, the AI
/// controls their hero, until they take back control. Both get points when the mercenary hits a boss: the mercenary
/// mercenary points, and the host command points.
/// </summary>
public sealed class MercenaryHireScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;
    private const int HardestTrial = 1010102;
    private const int TrialBoss = 10301;

    // What the first hit on a trial's boss brings.
    private const int MercenaryPointsForBoss = 5;
    private const int CommandPointsForBoss = 3;

    /// <summary>Result of the last draw for a boss that wins a ticket.</summary>
    private const int Jackpot = 0;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// Mercenaries can train while they wait for a host. When one hires them, the AI controls their hero.
    /// </summary>
    [Fact]
    public void A_mercenary_hired_during_training_joins_a_trial_obeys_the_host_and_returns()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // The offer interrupts the mercenary's training, and its score is saved.
        OpenInvitations(host);
        host.WaitForText("Bo");
        mercenary.Enters(Trial, () => HireDuringTraining(host, mercenary));

        // The button that has opened the list of mercenaries also closes it.
        host.Tap("invitePlayers");
        mercenary.WaitFor(() => IsHired(mercenary) && !mercenary.HasUnsavedTraining);
        AssertTrainingSaved(mercenary);

        // The mercenary fights without the player. Instead of automatic play, there is a button to take back control.
        mercenary.WaitFor(() => mercenary.CanTap("takeBack") && mercenary.Shows("Mercenary points 0"));
        Assert.False(AutoPlayButton(mercenary).Active);
        mercenary.Fight(() => mercenary.HeroInStage.a_iMonsterKILL > 0, seconds: 60);

        // A command from somebody who is not the host has no effect.
        const long Stranger = 999;
        mercenary.Stage.OnCC_MERCENARY_SKILL_STATE(
            new()
            {
                lUnitID = Stranger,
                lTargetID = IdOf(mercenary),
                bReply = true,
            }
        );
        Assert.True(mercenary.HeroInStage.a_bUseMercenarySKILL);

        // The host forbids the mercenary to use skills.
        host.WaitAndTap("usesSkills");
        host.WaitFor(() => host.Find("usesBasic") != null);
        Assert.False(mercenary.HeroInStage.a_bUseMercenarySKILL);

        // The mercenary hits the boss, which brings points for both. Only the first hit counts.
        WaitForBoss(host, mercenary);
        mercenary.Strike(FindBoss(mercenary)!, damage: 1);
        mercenary.Strike(FindBoss(mercenary)!, FindBoss(mercenary)!.a_iMaxHP / 2);
        host.WaitForText($"Command points {CommandPointsForBoss}");
        host.Picture("trial_host");
        mercenary.Picture("trial_mercenary");

        // The first draw is for the mercenary, who hit the boss first. The second draw is for the host, who wins the
        // jackpot.
        scenario.Rig(() => DrawPrizes() >= 0 && DrawPrizes() == Jackpot);
        host.Strike(FindBoss(host)!, FindBoss(host)!.a_iHP);
        host.WaitFor(() => host.Find("popup_jackpot_ui") != null);
        host.Picture("jackpot");
        host.Wait(1.7f);
        Assert.Null(host.Find("popup_jackpot_ui"));

        // The host leaves, and this sends the mercenary home.
        host.Back();
        host.WaitFor(() =>
            host.Find("servedPoints") != null && host.TextOf("servedPoints") == $"{CommandPointsForBoss}"
        );
        host.WaitAndTap("exit");
        mercenary.WaitFor(() => mercenary.Find("leaving") != null, frames: 3000);
        mercenary.Picture("sent_home", afterSeconds: 1.5f);
        Assert.Equal($"{MercenaryPointsForBoss}", mercenary.TextOf("servedPoints"));
        AssertPoints(host.SettleInTown(), mercenaryPoints: 0, commandPoints: CommandPointsForBoss);
        AssertPoints(mercenary.SettleInTown(), mercenaryPoints: MercenaryPointsForBoss, commandPoints: 0);

        // The mercenary collects the boss's drops. The log counts them.
        const int TokensOfBoss = 30;
        mercenary.WaitAndTap("valorRewards");
        mercenary.WaitAndTap("free");
        mercenary.Agree("Collect now?");
        mercenary.Agree("Drops collected.");
        mercenary.SettleInTown().TapSideButton("mercenaryOn");
        mercenary.WaitForText("1 total");
        Assert.Equal(TokensOfBoss, KQ_ResMGR.a_inst.a_dicMercenaryReward[KQ_ResourceType.ancient_token]);
        mercenary.Picture("log_trial");
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Mercenaries_can_be_invited_again_after_declining_and_leave_the_list_when_they_quit(bool isRaid)
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();
        OpenInvitations(host, isRaid);

        // The mercenary declines with Escape. A few seconds later, the host can invite them again.
        for (int time = 0; time < 2; time++)
        {
            Invite(host, "Bo");
            host.WaitForText("Invited");
            mercenary.WaitForText("Ada hired you");
            mercenary.Back();
            scenario.Advance(TimeSpan.FromSeconds(6));
        }

        // The list no longer shows a mercenary who has closed the game.
        scenario.Quit(mercenary);
        host.WaitFor(() => !host.Shows("Invited"));
    }

    /// <summary>The host is the player who hires a mercenary.</summary>
    [Fact]
    public void The_second_host_to_hire_the_same_mercenary_is_told_that_someone_else_was_first()
    {
        var firstHost = scenario.StartInTown("Ada", level: 30);
        var secondHost = scenario.StartInTown("Cy", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();
        OpenInvitations(firstHost);
        firstHost.WaitForText("Bo");
        OpenInvitations(secondHost);
        secondHost.WaitForText("Bo");

        // Both try to hire Bo. Only the second host is told that it was too late.
        firstHost.TapInRow("Bo", "invite");
        secondHost.TapInRow("Bo", "invite");
        secondHost.WaitForText("Someone else just hired Bo.");
        secondHost.Picture("taken");
        Assert.True(firstHost.HasNotRead("text_key_mercenary_taken"));

        // The invitation also disappears from the list while the mercenary's game is busy and runs no frames.
        firstHost.Companions.Remove(mercenary);
        secondHost.Companions.Remove(mercenary);
        secondHost.Press(Key.Enter);
        secondHost.WaitFor(() => !secondHost.Shows("Invited"), frames: 360);

        // When Bo's game runs again, he arrives in the trial.
        mercenary.RunTo("stage_valour");
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_stops_fighting_when_the_host_leaves()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();

        // Ada hires Bo for a trial. There, the AI controls his hero.
        host.HireInto(Trial, mercenary, "Bo");
        mercenary.Fight(() => mercenary.HeroInStage.a_iMonsterKILL > 0, seconds: 60);

        Leave(host);
        mercenary.WaitForText("Your host has left");

        // An attack that has already started may still hit. After that, the hero stands beside the result window.
        mercenary.Wait(2);
        var camera = mercenary.Stage.a_vCamera3D!.Owner.Get<Camera>()!;
        Assert.InRange(camera.WorldToViewport(mercenary.HeroInStage.Owner.Position).X, 0.05f, 0.42f);

        // From now on, the number of killed monsters stays the same.
        int oldKills = mercenary.HeroInStage.a_iMonsterKILL;
        mercenary.Wait(3);
        Assert.Equal(oldKills, mercenary.HeroInStage.a_iMonsterKILL);
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_sees_no_victory_if_the_host_leaves_the_raid_early()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();
        OpenInvitations(host, isRaid: true);
        Invite(host, "Bo");
        mercenary.RunTo(KQ_Constant.m_strSceneRTRaid);

        // Start the raid with only two players.
        host.Wait(2);
        host.Back();
        host.WaitAndTap("startRaid");
        host.Agree("with 2 players");

        // Wait until Bo's hero fights for Ada.
        mercenary.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vMainChar.a_vMercenaryHost: not null },
            Player.FramesToAScene
        );
        host.WaitFor(HasRaidBegun, Player.FramesToAScene);
        host.Wait(1);

        // The host leaves while the first boss is still alive.
        Leave(host);

        // Bo is told why his work ends, and not that the raid is won.
        mercenary.WaitForText("Your host has left", frames: 1200);
        Assert.True(mercenary.Hides("text_key_ui_result_cleared"));
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_dead_mercenary_returning_from_sleep_is_told_that_the_host_has_left()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();

        // Ada hires Bo for a trial. There, the AI controls his hero.
        host.HireInto(Trial, mercenary, "Bo");
        mercenary.WaitFor(() => IsHired(mercenary));

        // Bo's hero dies. Then his computer sleeps, and the host leaves.
        mercenary.Strike(mercenary.HeroInStage, damage: 1_000_000);
        mercenary.WaitFor(() => mercenary.HeroInStage.IsDie());

        mercenary.Client.SetPaused(true);
        Leave(host);
        host.SettleInTown();
        mercenary.Client.SetPaused(false);

        mercenary.WaitForText("Your host has left", frames: 1200);
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_keeps_fighting_while_the_host_reconnects()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30).RegisterAsMercenary();

        // Ada hires Bo for a trial. There, the AI controls his hero.
        host.HireInto(Trial, mercenary, "Bo");

        scenario.Disconnect(host);
        mercenary.Wait(7);

        // The mercenary is not told that the host has left, and still serves the same host.
        Assert.True(mercenary.Hides("text_key_mercenary_host_gone"));
        Assert.Equal(IdOf(host), mercenary.HeroInStage.a_vMercenaryHost!.m_lUnitID);
    }

    /// <summary>A host can hire mercenaries for a trial. Hard trials require a high level.</summary>
    [Fact]
    public void Mercenaries_who_cannot_enter_the_stage_are_not_listed()
    {
        const string TooWeak = "Brenna";
        const string StrongEnough = "Cyrus";
        var host = scenario.StartInTown("Ada", level: 80);
        scenario.StartInTown(TooWeak, level: 30, slot: 1).RegisterAsMercenary();
        scenario.StartInTown(StrongEnough, level: 80, slot: 2).RegisterAsMercenary();

        // The host enters a trial for which one of the mercenaries has too low a level.
        host.EnterStage(HardestTrial).WaitAndTap("invitePlayers");

        host.WaitForText(StrongEnough);
        Assert.False(host.Shows(TooWeak));
    }

    /// <summary>
    /// The AI controls the hero of a mercenary, until the player takes back control. Both the mercenary and the host
    /// earn points.
    /// </summary>
    [Fact]
    public void Raid_mercenaries_earn_points_and_can_take_back_control_of_their_hero()
    {
        const int MercenaryPointsForRaid = 75;
        const int CommandPointsForRaid = 45;
        var host = scenario.StartInTown("Ada", level: 26);
        var loyal = scenario.StartInTown("Bo", level: 40, slot: 1);
        var independent = scenario.StartInTown("Cy", level: 26, slot: 2).RegisterAsMercenary();
        loyal.RegisterAsMercenary();

        // Hire both. One of them is training, and this is saved.
        OpenInvitations(host, isRaid: true);
        host.WaitForText("Bo");
        HireDuringTraining(host, loyal);
        loyal.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => !loyal.HasUnsavedTraining);
        AssertTrainingSaved(loyal);
        host.TapInRow("Cy", "invite");

        // With three players, the raid starts by itself.
        foreach (var player in (Player[])[host, loyal, independent])
        {
            player.WaitFor(() => HasRaidBegun() && player.Stage.a_vDicCHARs.Count == 3, frames: 6000);
        }

        // The host forbids one mercenary to use skills. No such button works until the mercenary has replied.
        var panel = host.Stage.a_vGamePanel!;
        int slot = host.Stage.FindCHAR(IdOf(independent))!.a_iMercenaryIndex;
        Assert.Equal(2, panel.GetMercenaryCount(KQ_StageType.realtimeraid));
        scenario.Faults.Delay = TimeSpan.FromMilliseconds(50);
        host.Tap(panel.m_vMercenarySkillRoot![slot]!.Children.Single(button => button.Name == "basic"));
        Assert.True(panel.m_vMercenaryAutoSkill![slot]!.Active);
        Assert.All(panel.m_vMercenarySkillCollider!, touchArea => Assert.False(touchArea!.Enabled));
        scenario.Faults.Delay = TimeSpan.Zero;
        host.WaitFor(() => panel.m_vMercenaryOnlyBasic![slot]!.Active && !panel.m_vMercenaryAutoSkill[slot]!.Active);
        Assert.False(independent.HeroInStage.a_bUseMercenarySKILL);

        // The host has earned some points. A mercenary who dies and revives is still hired.
        host.Fight(() => host.Stage.a_iMercenaryPoint >= 6).Picture("raid_host", afterSeconds: 0.1f);
        var deadHero = independent.HeroInStage;
        independent.Strike(deadHero, deadHero.a_iMaxHP * 2);
        independent.WaitFor(() => deadHero.IsDie() && independent.Stage.a_vResultUI.Exists());
        independent.Wait(0.5f);
        independent.Press(Key.Enter);
        independent.WaitFor(
            () => !deadHero.IsDie() && deadHero.a_isAutoPlay && independent.CanTap("takeBack"),
            frames: 1200,
            Player.FightFrame
        );
        host.WaitFor(() => panel.m_vMercenarySkillRoot[slot]!.Active);

        // The mercenary takes back control. The host can't command this hero any more, but keeps the points.
        independent.Tap("takeBack");
        independent.Agree("You're back in control.");
        Assert.True(AutoPlayButton(independent).Active);
        Assert.Null(independent.Find("takeBack"));
        Assert.Null(independent.Find("mercenaryPoints"));
        host.WaitFor(() => !panel.m_vMercenarySkillRoot[slot]!.Active);
        int pointsFromIndependent = host.Stage.a_dicCommandPoint[IdOf(independent)];
        independent.Tap(AutoPlayButton(independent));

        // Win the raid. The other mercenary has served until the end.
        host.Win().Picture("raid_host_result");
        loyal.WaitFor(() => loyal.Find("leaving") != null);
        loyal.Picture("raid_mercenary_result");
        int commandPoints = CommandPointsForRaid + pointsFromIndependent;
        Assert.Equal($"{commandPoints}", host.TextOf("servedPoints"));
        Assert.Equal($"{MercenaryPointsForRaid}", loyal.TextOf("servedPoints"));
        host.Tap("exit");
        AssertPoints(host.SettleInTown(), mercenaryPoints: 0, commandPoints);
        AssertPoints(loyal.SettleInTown(), MercenaryPointsForRaid, commandPoints: 0);

        // The mercenary's log shows what the raid has brought. It is empty after resigning.
        loyal.TapSideButton("mercenaryOn");
        loyal.Picture("log_raid");
        foreach (string text in (string[])["Times hired", "Mercenary points", $"{MercenaryPointsForRaid}", "Gold"])
            Assert.True(loyal.Shows(text), text);
        Assert.True(KQ_ResMGR.a_inst.a_lMercenaryEXP > 0);
        loyal.Tap("resign");
        loyal.WaitFor(() => loyal.CanTap("mercenaryOff") && loyal.Find("training") == null);
        Assert.Empty(KQ_ResMGR.a_inst.a_dicMercenaryLOG);
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_stays_hired_after_death_a_disconnect_and_a_service_restart()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada hires Bo for a trial. There, the AI controls his hero.
        host.HireInto(Trial, mercenary, "Bo");

        // Close the list of mercenaries, and wait until Bo fights for Ada.
        host.Tap("invitePlayers");
        var hero = mercenary.HeroInStage;
        mercenary.WaitFor(() => IsHired(mercenary));

        // Ada forbids Bo to use skills. The button for that then has another name, by which the test sees that he is
        // hired.
        host.WaitAndTap("usesSkills");
        host.WaitFor(() => host.Find("usesBasic") != null);

        // The hero dies, and the player presses Enter to revive.
        mercenary.Strike(hero, hero.a_iMaxHP * 2);
        mercenary.WaitFor(() => hero.IsDie() && mercenary.Stage.a_vResultUI.Exists());
        mercenary.Picture("fallen");
        mercenary.Press(Key.Enter);
        mercenary.WaitFor(
            () => !hero.IsDie() && !mercenary.Stage.a_vResultUI.Exists(),
            frames: 1200,
            Player.FightFrame
        );
        AssertFightsForHost();

        scenario.Disconnect(mercenary);
        host.WaitFor(() => !host.Stage.FindCHAR(IdOf(mercenary)).Exists());
        AssertFightsForHost();

        // The service restarts after the mercenary has earned points.
        WaitForBoss(host, mercenary);
        mercenary.Strike(FindBoss(mercenary)!, damage: 1);
        host.WaitForText($"Command points {CommandPointsForBoss}");
        scenario.Service.Restart();
        mercenary.WaitFor(() => !mercenary.IsOnline(GROUP_TYPE.GAME_ROOM));
        mercenary.WaitFor(
            () => mercenary.IsOnline(GROUP_TYPE.GAME_ROOM) && host.IsOnline(GROUP_TYPE.GAME_ROOM),
            frames: 3000
        );
        AssertFightsForHost();

        // Bo doesn't pay for a second revival, and therefore returns to town with the points earned so far.
        mercenary.Strike(hero, hero.a_iMaxHP * 2);
        mercenary.WaitFor(() => mercenary.IsInTown, frames: 3000, Player.FightFrame);
        AssertPoints(mercenary.SettleInTown(), MercenaryPointsForBoss, commandPoints: 0);

        // The log counts all of this as one run as a mercenary.
        Assert.Equal(1, KQ_ResMGR.a_inst.a_dicMercenaryLOG[KQ_StageType.mercenary]);

        // Ada can now invite Bo again. Then she closes the list.
        host.Tap("invitePlayers");
        host.WaitFor(() => host.CanTap("invite") && host.Shows("Mercenary"));
        host.Tap("invitePlayers");

        // Changing the channel starts a new stage, which does not show the points from the previous one.
        ChangeChannel(host, "Channel 2");
        Leave(host);
        AssertPoints(host.SettleInTown(), mercenaryPoints: 0, CommandPointsForBoss);

        void AssertFightsForHost()
        {
            host.WaitFor(() => host.Stage.FindCHAR(IdOf(mercenary)).Exists() && host.CanTap("usesBasic"), frames: 3000);
            mercenary.WaitFor(() => IsHired(mercenary) && hero.a_isAutoPlay && mercenary.CanTap("takeBack"));
            long oldDamage = hero.a_lDAMAGE;
            mercenary.Fight(() => hero.a_lDAMAGE > oldDamage, seconds: 60);
        }
    }

    /// <summary>Mercenaries can choose who sees them in the list of those who can be hired.</summary>
    [Fact]
    public void Mercenaries_for_friends_only_are_listed_only_for_friends_and_guildmates()
    {
        const string Friend = "Fritha";
        const string Guildmate = "Gilda";
        const string Stranger = "Stig";
        var host = scenario.StartGuildMember("Ada", "Dawnwatch");
        long hostAccount = IdOf(host);
        var friend = scenario.StartInTown(Friend, level: 30, prepare: (hero, _) =>
            Friends.AddFriendship(hero.Service, hostAccount, hero.Account)
        );
        friend.RegisterAsMercenary("friendsOnly");
        scenario.StartGuildMember(Guildmate, "Dawnwatch").RegisterAsMercenary("friendsOnly");
        scenario.StartInTown(Stranger, level: 30).RegisterAsMercenary("friendsOnly");

        // All three work only for friends. Fritha is a friend of Ada, and Gilda belongs to her guild.
        OpenInvitations(host);
        host.WaitForText(Friend);
        host.Picture("friends_and_guild");
        Assert.True(host.Shows(Guildmate));
        Assert.False(host.Shows(Stranger));

        // Hire the friend, who follows into the trial.
        friend.Enters(Trial, () => host.TapInRow(Friend, "invite"));
        host.WaitForText("Command points 0");
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_whose_hire_failed_plays_the_next_stage_independently()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada wants to hire Bo for a trial, where the AI would control his hero.
        OpenInvitations(host);
        Invite(host, "Bo");

        // The host closes the game before the mercenary arrives.
        mercenary.WaitForText(" hired you: ");
        scenario.Quit(host);
        mercenary.WaitForText("You can't join that player right now.");
        mercenary.Wait(3);

        // In the tower, the player controls the hero, and is not sent home after the victory.
        mercenary.Idle().OpenContent("kaya", "tower_of_kaya_prepare_popup").CloseHelp("kaya.html");
        mercenary.Enters(StageIds.TowerFloor, () =>
        {
            mercenary.Press(Key.Enter);
            mercenary.Press(Key.Enter);
        });

        // There is a button for automatic play, which hired mercenaries do not have.
        Assert.Contains(mercenary.Stage.a_vGamePanel!.m_vAutoPlay!, button => button!.Active);
        mercenary.Win();
        mercenary.Wait(9);
        Assert.True(mercenary.IsInStage);
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_mercenary_returns_to_town_if_the_host_quits_during_the_arrival(bool isRaid)
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada hires Bo, who leaves the town to fight for her.
        OpenInvitations(host, isRaid);
        Invite(host, "Bo");

        // The host closes the game as soon as the mercenary has left the town.
        mercenary.WaitFor(() => !mercenary.IsInTown);

        scenario.Quit(host);

        // The mercenary first arrives where the host was.
        mercenary.WaitFor(
            () => mercenary.IsOnline(GROUP_TYPE.GAME_ROOM) && KQ_UIBase.a_vCurrentUI is KQ_UIBaseMMO,
            Player.FramesToAScene
        );
        Assert.False(mercenary.IsInTown);
        mercenary.WaitFor(() => mercenary.IsInTown, frames: 3000, Player.FightFrame);
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_who_changes_channel_is_no_longer_hired()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada hires Bo for a trial. There, the AI controls his hero.
        host.HireInto(Trial, mercenary, "Bo");
        mercenary.WaitFor(() => IsHired(mercenary));

        ChangeChannel(mercenary, "Channel 2");

        // Even after a while, Bo controls his own hero, and is not sent home.
        mercenary.Wait(25);
        AssertControlsOwnHero(mercenary);
        Assert.False(mercenary.Stage.a_vResultUI.Exists());

        // Back in the host's channel, Bo is an ordinary player and no longer the host's mercenary.
        ChangeChannel(mercenary, "Channel 1");
        host.WaitFor(() => host.Stage.FindCHAR(IdOf(mercenary)).Exists());
        Assert.False(host.Stage.a_dicCommandCheck[IdOf(mercenary)]);
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_who_leaves_for_the_shop_plays_the_next_adventure_independently()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada hires Bo for a trial. There, the AI controls his hero.
        host.HireInto(Trial, mercenary, "Bo");
        mercenary.WaitFor(() => mercenary.CanTap("takeBack"));

        // In the game, players get to the shop by a hint next to the result, and from there to the map by a mission.
        mercenary.GoTo(KQ_Constant.m_strSceneShop).GoTo(KQ_Constant.m_strSceneStage).EnterStage(StageIds.Adventure);
        mercenary.Wait(1);

        // Bo is not a mercenary in this stage, so nobody else controls his hero.
        AssertControlsOwnHero(mercenary);
    }

    /// <summary>Mercenaries wait in town until another player, the host, hires them for a trial or a raid.</summary>
    [Fact]
    public void A_mercenary_arriving_after_the_trial_has_closed_returns_to_town()
    {
        var host = scenario.StartInTown("Ada", level: 30);
        var mercenary = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();

        // Ada hires Bo, who leaves the town to fight for her.
        OpenInvitations(host);
        Invite(host, "Bo");
        mercenary.WaitFor(() => !mercenary.IsInTown);

        // The trial closes at 10:55, while the mercenary is on the way. Now it is 11:00.
        scenario.Advance(TimeSpan.FromMinutes(50));

        // The mercenary still arrives, and is sent home from there.
        mercenary.WaitFor(() => mercenary.IsInStage, Player.FramesToAScene);
        mercenary.Picture("late", afterSeconds: 3);
        mercenary.WaitFor(() => mercenary.IsInTown, frames: 3000, Player.FightFrame);
    }

    /// <summary>
    /// The AI controls the hero of a mercenary, until the player takes back control. Mercenaries earn mercenary points,
    /// and their hosts command points.
    /// </summary>
    [Fact]
    public void A_mercenary_who_takes_back_control_can_hire_another_mercenary()
    {
        var firstHost = scenario.StartInTown("Ada", level: 30);
        var secondHost = scenario.StartInTown("Bo", level: 30, slot: 2).RegisterAsMercenary();
        var mercenary = scenario.StartInTown("Cy", level: 30, slot: 1).RegisterAsMercenary();

        // Bo first serves Ada, and gets points for hitting the boss.
        firstHost.HireInto(Trial, secondHost, "Bo");
        firstHost.Tap("invitePlayers");
        secondHost.WaitFor(() => IsHired(secondHost));
        WaitForBoss(firstHost, secondHost);
        secondHost.Strike(FindBoss(secondHost)!, damage: 1);
        secondHost.WaitFor(
            () => secondHost.MercenaryData.a_iWeekMercenaryPoint == MercenaryPointsForBoss,
            frames: 3000,
            Player.FightFrame
        );

        // Then Bo takes back control, and hires Cy.
        secondHost.Tap("takeBack");
        secondHost.Agree("You're back in control.");
        secondHost.WaitAndTap("invitePlayers");
        secondHost.WaitForText("Cy");
        mercenary.Enters(Trial, () => secondHost.TapInRow("Cy", "invite"));
        secondHost.Tap("invitePlayers");
        mercenary.WaitFor(
            () => FindBoss(mercenary) != null && FindBoss(secondHost) != null && IsHired(mercenary),
            2000
        );
        mercenary.Strike(FindBoss(mercenary)!, damage: 1);
        secondHost.WaitForText($"Command points {CommandPointsForBoss}");

        // Bo has earned mercenary points with Ada, and command points with Cy.
        Leave(secondHost);
        AssertPoints(secondHost.SettleInTown(), MercenaryPointsForBoss, CommandPointsForBoss);
    }

    /// <summary>
    /// Makes the same random draws as the trial does for each player who is rewarded for the boss, and returns the
    /// result of the last one.
    /// </summary>
    private static int DrawPrizes()
    {
        LocalRandom.Range(0, 2);
        LocalRandom.Range(0, 5);
        return LocalRandom.Range(0, 10);
    }

    private static long IdOf(Player player) => player.Account.a_lSerialNO;

    private static bool IsHired(Player mercenary) => mercenary.HeroInStage.a_vMercenaryHost.Exists();

    private static SceneObject AutoPlayButton(Player player) => player.Stage.a_vGamePanel!.m_vAutoPlay![0]!;

    /// <summary>Returns the living boss of the trial as this player sees it, or null if there is none.</summary>
    private static KQ_UnitBase? FindBoss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(TrialBoss).OrNull() is { } boss && !boss.IsDie() ? boss : null;

    /// <summary>Returns whether the current player is in a raid whose countdown is over.</summary>
    private static bool HasRaidBegun() =>
        KQ_UIBase.a_vCurrentUI is KQ_PlayUI && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0;

    private static void ChangeChannel(Player player, string channel)
    {
        player.WaitAndTap("channel");
        player.WaitForText(channel);
        player.TapInRow(channel);
        player.Enters(Trial, () => player.Press(Key.Enter));
    }

    /// <summary>Leaves the fight by the pause menu.</summary>
    private static void Leave(Player player)
    {
        player.Back();
        player.WaitAndTap("exit");
    }

    /// <summary>Enters a trial or the waiting room of a raid, and opens the list of mercenaries there.</summary>
    private static void OpenInvitations(Player host, bool isRaid = false)
    {
        if (!isRaid)
        {
            host.EnterStage(Trial).WaitAndTap("invitePlayers");
            return;
        }

        host.OpenContent("raid", "popup_raid_select").Tap("inviteOnly");
        host.Tap("liveRaid");
        host.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        host.WaitAndTap("invitePlayers");
        host.WaitAndTap("mercenaries");
    }

    private static void Invite(Player host, string mercenary)
    {
        host.WaitForText(mercenary);
        host.TapInRow(mercenary, "invite");
    }

    /// <summary>Lets Bo train until there is a score, and then invites him. This stops the training.</summary>
    private static void HireDuringTraining(Player host, Player mercenary)
    {
        mercenary.OpenTraining().StartTraining().TrainUntil(() => mercenary.MercenaryData.a_iMiniGameScore > 0);
        host.TapInRow("Bo", "invite");
        mercenary.WaitForText(" hired you: ");
        mercenary.Picture("called");
        Assert.False(mercenary.Training.a_bIsPlaying);
    }

    private static void AssertControlsOwnHero(Player player)
    {
        Assert.True(AutoPlayButton(player).Active);
        Assert.Null(player.Find("takeBack"));
    }

    private static void AssertPoints(Player player, int mercenaryPoints, int commandPoints)
    {
        Assert.Equal(mercenaryPoints, player.MercenaryData.a_iWeekMercenaryPoint);
        Assert.Equal(commandPoints, player.MercenaryData.a_iCommandPoint);
        player.AssertInSync();
    }

    /// <summary>
    /// Moves the clock to the time when the trial's boss appears, and waits until both players see it.
    /// </summary>
    private void WaitForBoss(Player host, Player mercenary)
    {
        scenario.Advance(TimeSpan.FromMinutes(1));
        mercenary.WaitFor(() => FindBoss(host) != null && FindBoss(mercenary) != null, frames: 2000);
    }

    private void AssertTrainingSaved(Player player)
    {
        long account = IdOf(player);
        int savedScore = scenario.InService(service => MercenaryRecord.Load(Hero.FindCurrent(service, account)!).Score);
        Assert.InRange(savedScore, 100, 600);
    }
}
