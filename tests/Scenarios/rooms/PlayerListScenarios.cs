namespace Orvane.Scenarios;

/// <summary>
/// Lists of players in a shared fight: the own team, enemies, the party of a live raid, and invitations.
/// </summary>
public sealed class PlayerListScenarios : SharedStage
{
    [Fact]
    public void The_list_of_allies_shows_their_levels_health_and_shares_of_the_damage()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 1, level: 31);
        var cy = Hero("Cy", slot: 2, level: 32);
        SkipToBoss(Enter(ada));
        var list = AddPlayerList(ada, KQ_TeamType.Red);
        ada.Picture("alone");

        Enter(bo);
        Enter(cy);

        // Bo does a quarter of the damage to the boss, and loses half of his health.
        bo.Strike(FindBoss(bo)!, damage: FindBoss(bo)!.a_iMaxHP / 4 + 1);
        bo.Strike(bo.HeroInStage, damage: bo.HeroInStage.a_iMaxHP / 2);

        // The list counts three of up to fifteen players. It shows each ally's level and share of the damage, and that
        // half of Bo's health is gone.
        ada.WaitForText("3 / 15");
        ada.WaitForText("Lv. 31");
        ada.WaitForText("Lv. 32");
        ada.WaitForText("25%");
        ada.WaitFor(() => list.a_vITEMs[0].m_vSprites![1]!.Fill is > 0 and < 0.55f);
        ada.Picture("allies");

        // A click on an ally does not make the hero attack them.
        list.a_vITEMs[0].OnItemClick();
        Assert.Null(ada.Stage.a_vTargetCharCtrl);

        // A player who comes back gets a new row, with the same share of the damage.
        list.Notify(KQ_NotifyType.Join, Sees(ada, bo), lHostID: 0, bMercenarySkill: true, bComeBackPlayer: false);
        Assert.True(ada.Shows("25%"));
    }

    [Fact]
    public void A_click_on_an_enemy_in_the_list_selects_them_as_the_target_and_a_second_click_ends_that()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 1);
        var cy = Hero("Cy", slot: 2);
        SkipToBoss(Enter(ada));
        Enter(bo).WaitFor(() => Sees(ada, bo).Exists());
        Enter(cy).WaitFor(() => Sees(ada, cy).Exists());

        // Bo and Cy are in Ada's team. Put them into the list of the enemies all the same.
        var list = AddPlayerList(ada, KQ_TeamType.Blue);
        list.Notify(KQ_NotifyType.Join, Sees(ada, bo), lHostID: 0, bMercenarySkill: true, bComeBackPlayer: false);
        list.Notify(KQ_NotifyType.Join, Sees(ada, cy), lHostID: 0, bMercenarySkill: true, bComeBackPlayer: false);

        Click("Bo", expectedTarget: "Bo");
        Click("Cy", expectedTarget: "Cy");
        Click("Bo", expectedTarget: "Bo");
        Click("Bo", expectedTarget: null);
        Click("Cy", expectedTarget: "Cy");
        ada.Picture("target");

        // A player who leaves can't stay the target.
        Scenario.Quit(cy);
        ada.WaitFor(() => list.a_vITEMs.Count == 1 && ada.Stage.a_vTargetCharCtrl == null);

        void Click(string enemy, string? expectedTarget)
        {
            list.a_vITEMs.Find(row => row.a_vCharCtrl!.m_strNickName == enemy)!.OnItemClick();

            Assert.Equal(expectedTarget, ada.Stage.a_vTargetCharCtrl?.a_vCharCtrl!.m_strNickName);
            var markedRow = list.a_vITEMs.SingleOrDefault(row => row.a_vCharCtrl!.a_bTarget);
            Assert.Equal(expectedTarget, markedRow?.a_vCharCtrl!.m_strNickName);
        }
    }

    [Fact]
    public void The_invitation_list_shows_only_players_with_complete_data()
    {
        var player = Enter(Hero("Ada"));
        var list = AddToPanel<KQ_InvitePlayerListCtrl>(player, "ui_invite_list");
        list.OnCS_INVITELIST_ACK(new CS_INVITELIST_ACK());
        player.WaitForText("No one in town can be invited right now.");

        // All columns have values for the first three players, but most have none for the fourth.
        list.OnCS_INVITELIST_ACK(
            new CS_INVITELIST_ACK
            {
                lAccNo = [7, 8, 9, 10],
                strName = ["Kestrel", "Mirelle", "Torvald", "Nobody"],
                btClass = [2, 3, 200],
                lExp = [0, 90000, 500],
                iBattleLevel = [1, 1, 1],
                btMercenaryType = [0, 7, 0],
                iGameDB = [1, 1, 1],
                btRelation = [1, 1, 2],
            }
        );

        // The list says why it shows the first three: a friend, a mercenary and a member of the guild.
        player.WaitForText("Kestrel");
        player.WaitForText("Friend");
        player.WaitForText("Mercenary");
        player.WaitForText("Guild");
        player.Picture("invitations");
        Assert.Equal(3, list.m_vGrid!.Items.Count);
    }

    [Fact]
    public void The_invitation_list_keeps_its_scroll_position_when_another_player_arrives_in_town()
    {
        var player = Enter(Hero("Ada"));
        var list = AddToPanel<KQ_InvitePlayerListCtrl>(player, "ui_invite_list");
        ShowFriends(count: 30);
        list.m_vScrollView!.ScrollTo(200);

        ShowFriends(count: 31);

        Assert.Equal(200, list.m_vScrollView.Offset, 0.1f);

        void ShowFriends(int count)
        {
            List<int> numbers = [.. Enumerable.Repeat(1, count)];
            List<byte> bytes = [.. Enumerable.Repeat((byte)1, count)];
            list.OnCS_INVITELIST_ACK(
                new CS_INVITELIST_ACK
                {
                    lAccNo = [.. Enumerable.Range(1, count)],
                    strName = [.. Enumerable.Repeat("Kestrel", count)],
                    btClass = bytes,
                    lExp = [.. numbers],
                    iBattleLevel = numbers,
                    btMercenaryType = bytes,
                    iGameDB = numbers,
                    btRelation = bytes,
                }
            );
            player.Step(3);
        }
    }

    [Fact]
    public void The_live_raid_panel_shows_damage_and_reconnecting_players_keep_their_slot()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);

        // The stage is a trial. Let it follow the rules of a live raid.
        SetModeOfTrial(ada, KQ_StageType.realtimeraid);
        SetModeOfTrial(bo, KQ_StageType.realtimeraid);
        SkipToBoss(Enter(ada));
        Enter(bo).WaitFor(() => Sees(ada, bo).Exists());
        var panel = ada.Stage.a_vGamePanel!;
        int onePercent = panel.a_iRaidBossHP / 100;
        bo.Strike(FindBoss(bo)!, damage: 40 * onePercent);
        bo.Strike(bo.HeroInStage, damage: bo.HeroInStage.a_iMaxHP / 2);
        ada.WaitForText("(40%)");

        // The list has three rows, and Bo is in the second one.
        Assert.Equal([0, 0.4f, 0], panel.a_fRaidContribution);

        Scenario.Disconnect(bo);
        ada.WaitFor(() => !Sees(ada, bo).Exists());
        ada.WaitFor(() => Sees(ada, bo).Exists());
        ada.Step(5);

        // Bo is in the first slot again, and not also in another. The slot shows his health.
        Assert.Equal([true, false, false, false], panel.m_vBotInfo!.Select(slot => slot!.Active));
        Assert.True(panel.m_vBotHP![0]!.Owner.Active);
        Assert.InRange(Sees(ada, bo)!.a_fHPpercentage, 1, 90);
        AssertSeeTheSameUnits(ada, bo);

        // New damage is added to the old.
        bo.Strike(FindBoss(bo)!, damage: onePercent);
        ada.WaitForText("(41%)");

        // For the picture, let the panel show the raid at a later boss.
        panel.ResetRealTimeRaidGauge(5002)!.Fill = 0.4f;
        ada.Picture("raid");
    }

    [Fact]
    public void Latecomers_to_a_live_raid_see_the_damage_done_by_the_others()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);

        // The stage is a trial. Let it follow the rules of a live raid.
        SetModeOfTrial(ada, KQ_StageType.realtimeraid);
        SetModeOfTrial(bo, KQ_StageType.realtimeraid);

        // Ada does 40 % of the damage before Bo arrives.
        SkipToBoss(Enter(ada));
        ada.Strike(FindBoss(ada)!, damage: ada.Stage.a_vGamePanel!.a_iRaidBossHP / 100 * 40);
        ada.WaitForText("(40%)");

        Enter(bo).WaitFor(() => Sees(bo, ada).Exists());
        bo.Step(5);

        // The list has three rows, and Ada is in the second one.
        Assert.Equal([0, 0.4f, 0], bo.Stage.a_vGamePanel!.a_fRaidContribution);
    }

    /// <summary>
    /// Adds the list of a team's players to the stage of the player, who belongs to the red team. A trial has no such
    /// list.
    /// </summary>
    private static KQ_PlayerListCtrl AddPlayerList(Player player, KQ_TeamType team)
    {
        var list = AddToPanel<KQ_PlayerListCtrl>(player, "ui_player_list");
        list.InitCtrl(team);
        player.Stage.a_vGamePanel!.m_vSubjugatePlayerListCtrl = list.Owner.Add(new Forwarder { List = list });
        return list;
    }

    private static T AddToPanel<T>(Player player, string template)
        where T : KQ_SimpleComp =>
        player.Stage.AddItem<T>($"Prefabs/UI/Common/{template}", player.Stage.a_vGamePanel!.Owner)!;

    /// <summary>Takes the place of the trial's own list, and passes all news on to the list under test.</summary>
    private sealed class Forwarder : FieldPlayerList
    {
        public KQ_PlayerListCtrl List { get; init; } = null!;

        public override KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl => null;

        public override void SetContributeLabel(long lUnitID, float fPercent) =>
            List.SetContributeLabel(lUnitID, fPercent, fPercent > 0);

        public override void Notify(
            KQ_NotifyType eNotify,
            long lUnitID,
            long lHostID,
            bool bMercenarySkill,
            bool bComeBackPlayer
        )
        {
            var hero = ((KQ_PlayUI)KQ_UIBase.a_vCurrentUI!).FindCHAR(lUnitID);
            List.Notify(eNotify, hero, lHostID, bMercenarySkill, bComeBackPlayer);
        }
    }
}
