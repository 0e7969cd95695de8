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

        // Three players are there, and a trial has room for fifteen. Bo does a quarter of the damage to the boss.
        HitBossAndLoseHalfOfHealth(bo, damage: FindBoss(bo)!.a_iMaxHP / 4 + 1);
        ada.WaitForText("3 / 15");
        ada.WaitForText("Lv. 31");
        ada.WaitForText("Lv. 32");
        ada.WaitForText("25%");
        ada.WaitFor(() => GetHealthBarOfFirstAlly(allies).Fill is > 0 and < 0.55f);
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
        EnterBossFight(ada, bo, cy);

        // Ada clicks Bo in the list of her allies. He does not become her target.
        ClickFirstAlly(AddPlayerList(ada, KQ_TeamType.Red), Sees(ada, bo));
        Assert.Null(ada.Stage.a_vTargetCharCtrl);

        // Now let the game list Bo and Cy as enemies. A click makes them Ada's target, and another click ends that.
        var enemies = ListAsEnemies(ada, bo, cy);
        ClickEnemy("Bo", enemies, ada, expectedTarget: "Bo");
        ClickEnemy("Cy", enemies, ada, expectedTarget: "Cy");
        ClickEnemy("Bo", enemies, ada, expectedTarget: "Bo");
        ClickEnemy("Bo", enemies, ada, expectedTarget: null);

        // A player who leaves can't stay the target.
        ClickEnemy("Cy", enemies, ada, expectedTarget: "Cy");
        ada.Picture("target");
        Scenario.QuitGame(cy);
        ada.WaitFor(() => enemies.a_vITEMs.Count == 1 && ada.Stage.a_vTargetCharCtrl == null);
    }

    [Fact]
    public void The_invitation_list_shows_how_the_player_knows_each_guest_or_that_nobody_can_be_invited()
    {
        var player = Enter(Hero("Ada"));
        var list = AddToPanel<KQ_InvitePlayerListCtrl>(player, "ui_invite_list");

        // The reply of the room is empty.
        list.OnCS_INVITELIST_ACK(new CS_INVITELIST_ACK());
        player.WaitForText("No one to invite.");

        // Now the reply has three players: a friend, a mercenary, and a member of the same guild. The data of a fourth
        // player is incomplete, so the list leaves them out.
        list.OnCS_INVITELIST_ACK(CreateReplyWithThreePlayers());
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
        ShowFriends(player, list, count: 30);
        list.m_vScrollView!.ScrollTo(200);

        ShowFriends(player, list, count: 31);

        Assert.Equal(200, list.m_vScrollView.Offset, 0.1f);
    }

    /// <summary>The panel has three rows with the players' shares of the damage, and a slot for each ally.</summary>
    [Fact]
    public void Players_who_reconnect_to_a_live_raid_keep_their_damage_and_their_slot_in_the_panel()
    {
        float[] onlySecondRow = [0, 0.4f, 0];
        bool[] onlyFirstSlot = [true, false, false, false];
        var ada = HeroInLiveRaid("Ada");
        var bo = HeroInLiveRaid("Bo", slot: 2);
        EnterBossFight(ada, bo);
        var panel = ada.Stage.a_vGamePanel!;
        int onePercent = panel.a_iRaidBossHP / 100;

        // Bo does 40 % of the damage. The first row is Ada's, and the second row is Bo's.
        HitBossAndLoseHalfOfHealth(bo, damage: 40 * onePercent);
        ada.WaitForText("(40%)");
        Assert.Equal(onlySecondRow, panel.a_fRaidContribution);

        // After a lost connection, Bo still has the only used slot. It shows his health bar, and he is still wounded.
        Reconnect(bo, viewer: ada);
        Assert.Equal(onlyFirstSlot, panel.m_vBotInfo!.Select(slot => slot!.Active));
        Assert.True(panel.m_vBotHP![0]!.Owner.Active);
        Assert.InRange(Sees(ada, bo)!.a_fHPpercentage, 1, 90);
        AssertSeeTheSameUnits(ada, bo);

        // New damage is added to the old.
        bo.ReportHit(FindBoss(bo)!, damage: onePercent);
        ada.WaitForText("(41%)");
        TakePictureOfPanelAtLaterBoss(ada);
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

    /// <summary>Lets the first player enter and fight until the boss appears. Then lets the others join.</summary>
    private static void EnterBossFight(Player first, params Player[] others)
    {
        SkipToBoss(Enter(first));
        foreach (var player in others)
            Enter(player).WaitFor(() => Sees(first, player).Exists());
    }

    private static KQ_PlayerListCtrl ListAsEnemies(Player viewer, params Player[] players)
    {
        var enemies = AddPlayerList(viewer, KQ_TeamType.Blue);
        foreach (var player in players)
            AddRow(enemies, Sees(viewer, player));
        return enemies;
    }

    private static void HitBossAndLoseHalfOfHealth(Player player, int damage)
    {
        player.ReportHit(FindBoss(player)!, damage);
        player.ReportHit(player.HeroInStage, damage: player.HeroInStage.a_iMaxHP / 2);
    }

    private static Sprite GetHealthBarOfFirstAlly(KQ_PlayerListCtrl allies) => allies.a_vITEMs[0].m_vSprites![1]!;

    /// <summary>Adds an ally to the empty list, and clicks them.</summary>
    private static void ClickFirstAlly(KQ_PlayerListCtrl allies, KQ_CharacterCtrl? ally)
    {
        AddRow(allies, ally);
        allies.a_vITEMs[0].OnItemClick();
    }

    /// <summary>
    /// Clicks an enemy in the player's list, and checks who is the target then. Only the row of the target is marked.
    /// </summary>
    private static void ClickEnemy(string name, KQ_PlayerListCtrl enemies, Player player, string? expectedTarget)
    {
        enemies.a_vITEMs.Find(row => row.a_vCharCtrl!.m_strNickName == name)!.OnItemClick();

        Assert.Equal(expectedTarget, player.Stage.a_vTargetCharCtrl?.a_vCharCtrl!.m_strNickName);
        var markedRow = enemies.a_vITEMs.SingleOrDefault(row => row.a_vCharCtrl!.a_bTarget);
        Assert.Equal(expectedTarget, markedRow?.a_vCharCtrl!.m_strNickName);
    }

    /// <summary>
    /// Creates a reply with a value for each player in every line. The mercenary is a friend, too. The data of the last
    /// player is incomplete.
    /// </summary>
    private static CS_INVITELIST_ACK CreateReplyWithThreePlayers()
    {
        const byte Friend = 1;
        const byte GuildMember = 2;
        const byte Mercenary = 7;
        const byte UnknownClass = 200;
        return new CS_INVITELIST_ACK
        {
            lAccNo = [7, 8, 9, 10],
            strName = ["Kestrel", "Mirelle", "Torvald", "Incomplete"],
            btClass = [2, 3, UnknownClass],
            lExp = [0, 90000, 500],
            iBattleLevel = [1, 1, 1],
            btMercenaryType = [0, Mercenary, 0],
            iGameDB = [1, 1, 1],
            btRelation = [Friend, Friend, GuildMember],
        };
    }

    private static void ShowFriends(Player player, KQ_InvitePlayerListCtrl list, int count)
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

    /// <summary>
    /// Disconnects a player, whose game connects again by itself, and waits until the viewer has seen both.
    /// </summary>
    private void Reconnect(Player player, Player viewer)
    {
        Scenario.Disconnect(player);
        viewer.WaitFor(() => !Sees(viewer, player).Exists());
        viewer.WaitFor(() => Sees(viewer, player).Exists());
        viewer.Step(5);
    }

    private static void TakePictureOfPanelAtLaterBoss(Player player)
    {
        const int LaterBoss = 5002;
        player.Stage.a_vGamePanel!.ResetRealTimeRaidGauge(LaterBoss)!.Fill = 0.4f;
        player.Picture("raid");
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
