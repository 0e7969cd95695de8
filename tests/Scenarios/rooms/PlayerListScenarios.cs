namespace Orvane.Scenarios;

public sealed class PlayerListScenarios : SharedStage
{
    [Fact]
    public void The_player_list_shows_health_and_damage_shares_and_only_enemies_can_be_targeted()
    {
        var (ada, bo, cy) = (Hero("Ada"), Hero("Bo", 1, 31), Hero("Cy", 2, 32));
        SkipToBoss(Enter(ada));
        var allies = Add<KQ_PlayerListCtrl>(ada, "ui_player_list");
        allies.InitCtrl(KQ_TeamType.Red);
        ada.Stage.a_vGamePanel!.m_vSubjugatePlayerListCtrl = allies.Owner.Add(new Forwarder { List = allies });
        ada.Picture("alone");
        Enter(bo);
        Enter(cy);
        bo.Strike(Monster(bo, Boss)!, Monster(bo, Boss)!.a_iMaxHP / 4 + 1);
        bo.Strike(bo.Stage.a_vMainChar!, bo.Stage.a_vMainChar!.a_iMaxHP / 2);

        Array.ForEach(["3 / 15", "Lv. 31", "Lv. 32", "25%"], text => ada.WaitForText(text));
        ada.WaitFor(() => allies.a_vITEMs[0].m_vSprites![1]!.Fill is > 0 and < 0.55f);
        ada.Picture("allies");
        allies.a_vITEMs[0].OnItemClick();
        Assert.Null(ada.Stage.a_vTargetCharCtrl);

        // A player who rejoins is added to the list again, with the same damage share.
        allies.Notify(KQ_NotifyType.Join, Sees(ada, bo), 0, true, false);
        Assert.True(ada.Shows("25%"));

        allies.DestroyITEMs();
        allies.InitCtrl(KQ_TeamType.Blue);
        Array.ForEach([bo, cy], other => allies.Notify(KQ_NotifyType.Join, Sees(ada, other), 0, true, false));
        foreach (var (tapped, target) in new[] { ("Bo", "Bo"), ("Cy", "Cy"), ("Bo", "Bo"), ("Bo", null), ("Cy", "Cy") })
        {
            allies.a_vITEMs.Find(entry => entry.a_vCharCtrl!.m_strNickName == tapped)!.OnItemClick();
            Assert.Equal(target, ada.Stage.a_vTargetCharCtrl?.a_vCharCtrl!.m_strNickName);
            Assert.Equal(
                target,
                allies.a_vITEMs.SingleOrDefault(entry => entry.a_vCharCtrl!.a_bTarget)?.a_vCharCtrl!.m_strNickName
            );
        }

        ada.Picture("target");
        Scenario.Quit(cy);
        ada.WaitFor(() => allies.a_vITEMs.Count == 1 && ada.Stage.a_vTargetCharCtrl == null);
    }

    [Fact]
    public void The_invitation_list_shows_only_players_with_complete_data()
    {
        var ada = Enter(Hero("Ada"));
        var list = Add<KQ_InvitePlayerListCtrl>(ada, "ui_invite_list");
        list.OnCS_INVITELIST_ACK(new CS_INVITELIST_ACK());
        ada.WaitForText("No one in town can be invited right now.");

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

        Array.ForEach(["Kestrel", "Friend", "Mercenary", "Guild"], text => ada.WaitForText(text));
        ada.Picture("invitations");
        Assert.Equal(3, list.m_vGrid!.Items.Count);

        // The list keeps its scroll position when another player arrives in town.
        ShowFriends(30);
        list.m_vScrollView!.ScrollTo(200);
        ShowFriends(31);
        Assert.Equal(200, list.m_vScrollView.Offset, 0.1f);

        void ShowFriends(int count)
        {
            var (ones, friends) = (Enumerable.Repeat(1, count).ToList(), Enumerable.Repeat((byte)1, count).ToList());
            list.OnCS_INVITELIST_ACK(
                new CS_INVITELIST_ACK
                {
                    lAccNo = [.. Enumerable.Range(1, count)],
                    strName = ones.ConvertAll(_ => "Kestrel"),
                    btClass = friends,
                    lExp = [.. ones],
                    iBattleLevel = ones,
                    btMercenaryType = friends,
                    iGameDB = ones,
                    btRelation = friends,
                }
            );
            ada.Step(3);
        }
    }

    [Fact]
    public void The_live_raid_panel_shows_damage_and_reconnecting_players_keep_their_slot()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo", 2));
        Array.ForEach([ada, bo], player => Disguise(player, KQ_StageType.realtimeraid));
        SkipToBoss(Enter(ada));
        Enter(bo).WaitFor(() => Sees(ada, bo).Exists());
        var panel = ada.Stage.a_vGamePanel!;
        bo.Strike(Monster(bo, Boss)!, panel.a_iRaidBossHP / 100 * 40);
        bo.Strike(bo.Stage.a_vMainChar!, bo.Stage.a_vMainChar!.a_iMaxHP / 2);
        ada.WaitForText("(40%)");
        Assert.Equal([0, 0.4f, 0], panel.a_fRaidContribution);

        Scenario.Service.RoomServer.Disconnect(IdOf(bo), GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !Sees(ada, bo).Exists());
        ada.WaitFor(() => Sees(ada, bo).Exists());
        ada.Step(5);

        Assert.Equal([true, false, false, false], panel.m_vBotInfo!.Select(slot => slot!.Active));
        Assert.True(Sees(ada, bo)!.a_fHPpercentage < 90 && panel.m_vBotHP![0]!.Owner.Active);
        AssertAgree(ada, bo);
        bo.Strike(Monster(bo, Boss)!, panel.a_iRaidBossHP / 100);
        ada.WaitForText("(41%)");
        panel.ResetRealTimeRaidGauge(5002)!.Fill = 0.4f;
        ada.Picture("raid");
    }

    [Fact]
    public void Latecomers_to_a_live_raid_see_the_damage_done_by_the_others()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo", 2));
        Array.ForEach([ada, bo], player => Disguise(player, KQ_StageType.realtimeraid));
        SkipToBoss(Enter(ada));
        ada.Strike(Monster(ada, Boss)!, ada.Stage.a_vGamePanel!.a_iRaidBossHP / 100 * 40);
        ada.WaitForText("(40%)");
        Enter(bo).WaitFor(() => Sees(bo, ada).Exists());
        bo.Step(5);
        Assert.Equal([0, 0.4f, 0], bo.Stage.a_vGamePanel!.a_fRaidContribution);
    }

    private static T Add<T>(Player player, string template)
        where T : KQ_SimpleComp =>
        player.Stage.AddItem<T>($"Prefabs/UI/Common/{template}", player.Stage.a_vGamePanel!.Owner)!;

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
        ) =>
            List.Notify(
                eNotify,
                ((KQ_PlayUI)KQ_UIBase.a_vCurrentUI!).FindCHAR(lUnitID),
                lHostID,
                bMercenarySkill,
                bComeBackPlayer
            );
    }
}
