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
        var allies = AddPlayerList(ada, KQ_TeamType.Red);
        ada.Picture("alone");
        Enter(bo);
        Enter(cy);

        // Bo does a quarter of the damage to the boss, and loses half of his health.
        var boss = FindBoss(bo)!;
        bo.ReportHit(boss, damage: boss.a_iMaxHP / 4 + 1);
        bo.ReportHit(bo.HeroInStage, damage: bo.HeroInStage.a_iMaxHP / 2);

        // Three players are there, and a trial has room for fifteen. Bo has level 31, and Cy has level 32.
        ada.WaitForText("3 / 15");
        ada.WaitForText("Lv. 31");
        ada.WaitForText("Lv. 32");

        // Bo's row is the first one. It shows his share of the damage, and half of the health.
        ada.WaitForText("25%");
        var healthBarOfBo = allies.a_vITEMs[0].m_vSprites![1]!;
        ada.WaitFor(() => healthBarOfBo.Fill is > 0 and < 0.55f);
        ada.Picture("allies");

        // When Bo comes back after a lost connection, the game replaces his row. The new one must show his share again.
        AddRow(allies, Sees(ada, bo));
        Assert.True(ada.Shows("25%"));
    }

    [Fact]
    public void Players_select_their_target_in_the_list_of_enemies_but_not_in_that_of_allies()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 1);
        var cy = Hero("Cy", slot: 2);
        SkipToBoss(Enter(ada));
        Enter(bo).WaitFor(() => Sees(ada, bo).Exists());
        Enter(cy).WaitFor(() => Sees(ada, cy).Exists());

        // Ada clicks Bo in the list of her allies. He does not become her target.
        var allies = AddPlayerList(ada, KQ_TeamType.Red);
        AddRow(allies, Sees(ada, bo));
        allies.a_vITEMs[0].OnItemClick();
        Assert.Null(ada.Stage.a_vTargetCharCtrl);

        // Now let the game list Bo and Cy as enemies. A click on an enemy makes them Ada's target.
        var enemies = AddPlayerList(ada, KQ_TeamType.Blue);
        AddRow(enemies, Sees(ada, bo));
        AddRow(enemies, Sees(ada, cy));
        ClickEnemy("Bo", expectedTarget: "Bo");
        ClickEnemy("Cy", expectedTarget: "Cy");
        ClickEnemy("Bo", expectedTarget: "Bo");

        // After another click on the target, Ada has no target.
        ClickEnemy("Bo", expectedTarget: null);

        // A player who leaves can't stay the target.
        ClickEnemy("Cy", expectedTarget: "Cy");
        ada.Picture("target");
        Scenario.QuitGame(cy);
        ada.WaitFor(() => enemies.a_vITEMs.Count == 1 && ada.Stage.a_vTargetCharCtrl == null);

        void ClickEnemy(string name, string? expectedTarget)
        {
            enemies.a_vITEMs.Find(row => row.a_vCharCtrl!.m_strNickName == name)!.OnItemClick();

            Assert.Equal(expectedTarget, ada.Stage.a_vTargetCharCtrl?.a_vCharCtrl!.m_strNickName);
            var markedRow = enemies.a_vITEMs.SingleOrDefault(row => row.a_vCharCtrl!.a_bTarget);
            Assert.Equal(expectedTarget, markedRow?.a_vCharCtrl!.m_strNickName);
        }
    }

    [Fact]
    public void The_invitation_list_shows_how_the_player_knows_each_guest_or_that_nobody_can_be_invited()
    {
        const byte Friend = 1;
        const byte GuildMember = 2;
        const byte Mercenary = 7;
        const byte UnknownClass = 200;
        var player = Enter(Hero("Ada"));
        var list = AddToPanel<KQ_InvitePlayerListCtrl>(player, "ui_invite_list");

        // The reply of the room is empty.
        list.OnCS_INVITELIST_ACK(new CS_INVITELIST_ACK());
        player.WaitForText("No one in town can be invited right now.");

        // Now the reply has three players, with a value for each of them in every line. The data of a fourth player is
        // incomplete, so the list leaves them out.
        list.OnCS_INVITELIST_ACK(
            new CS_INVITELIST_ACK
            {
                lAccNo = [7, 8, 9, 10],
                strName = ["Kestrel", "Mirelle", "Torvald", "Incomplete"],
                btClass = [2, 3, UnknownClass],
                lExp = [0, 90000, 500],
                iBattleLevel = [1, 1, 1],
                btMercenaryType = [0, Mercenary, 0],
                iGameDB = [1, 1, 1],
                btRelation = [Friend, Friend, GuildMember],
            }
        );

        // Mirelle is a friend, too, but her row says "Mercenary".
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

    /// <summary>
    /// The panel of a live raid has three rows with the players' shares of the damage, and a slot for each ally.
    /// </summary>
    [Fact]
    public void Players_who_reconnect_to_a_live_raid_keep_their_damage_and_their_slot_in_the_panel()
    {
        const int LaterBoss = 5002;
        float[] onlySecondRow = [0, 0.4f, 0];
        bool[] onlyFirstSlot = [true, false, false, false];
        var ada = HeroInLiveRaid("Ada");
        var bo = HeroInLiveRaid("Bo", slot: 2);
        SkipToBoss(Enter(ada));
        Enter(bo).WaitFor(() => Sees(ada, bo).Exists());
        var panel = ada.Stage.a_vGamePanel!;
        int onePercent = panel.a_iRaidBossHP / 100;

        // Bo does 40 % of the damage, and loses half of his health. The first row is Ada's, and the second row is Bo's.
        bo.ReportHit(FindBoss(bo)!, damage: 40 * onePercent);
        bo.ReportHit(bo.HeroInStage, damage: bo.HeroInStage.a_iMaxHP / 2);
        ada.WaitForText("(40%)");
        Assert.Equal(onlySecondRow, panel.a_fRaidContribution);

        // Bo loses the connection, and his game connects again by itself.
        Scenario.Disconnect(bo);
        ada.WaitFor(() => !Sees(ada, bo).Exists());
        ada.WaitFor(() => Sees(ada, bo).Exists());
        ada.Step(5);

        // Bo still has the only used slot. It shows his health bar, and he is still wounded.
        Assert.Equal(onlyFirstSlot, panel.m_vBotInfo!.Select(slot => slot!.Active));
        Assert.True(panel.m_vBotHP![0]!.Owner.Active);
        Assert.InRange(Sees(ada, bo)!.a_fHPpercentage, 1, 90);
        AssertSeeTheSameUnits(ada, bo);

        // New damage is added to the old.
        bo.ReportHit(FindBoss(bo)!, damage: onePercent);
        ada.WaitForText("(41%)");

        // Take a picture of the panel, as it looks at a later boss.
        panel.ResetRealTimeRaidGauge(LaterBoss)!.Fill = 0.4f;
        ada.Picture("raid");
    }

    /// <summary>The panel of a live raid has three rows with the players' shares of the damage.</summary>
    [Fact]
    public void Latecomers_to_a_live_raid_see_the_damage_done_by_the_others()
    {
        float[] onlySecondRow = [0, 0.4f, 0];
        var ada = HeroInLiveRaid("Ada");
        var bo = HeroInLiveRaid("Bo", slot: 2);

        // Ada does 40 % of the damage before Bo arrives.
        SkipToBoss(Enter(ada));
        int onePercent = ada.Stage.a_vGamePanel!.a_iRaidBossHP / 100;
        ada.ReportHit(FindBoss(ada)!, damage: 40 * onePercent);
        ada.WaitForText("(40%)");

        Enter(bo).WaitFor(() => Sees(bo, ada).Exists());
        bo.Step(5);

        // The first row of Bo's panel is his own, and the second row is Ada's.
        Assert.Equal(onlySecondRow, bo.Stage.a_vGamePanel!.a_fRaidContribution);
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

    private static void AddRow(KQ_PlayerListCtrl list, KQ_CharacterCtrl? hero) =>
        list.Notify(KQ_NotifyType.Join, hero, lHostID: 0, bMercenarySkill: true, bComeBackPlayer: false);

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
