namespace Orvane.Game;

// What happens during the fight.
internal sealed partial class BattlefieldMode
{
    [AssetName(typeof(SceneObject))]
    private const string WonBanner = "Prefabs/Cutscene/battlefield_won";

    [AssetName(typeof(SceneObject))]
    private const string LostBanner = "Prefabs/Cutscene/battlefield_lost";

    public override bool IsPvp => true;

    public override bool JoinsRunningBattle => true;

    public override void OnHeroPlaced()
    {
        // Each team starts with a view of the boss, and of the other team behind it.
        LookFromPlace();
        Play.a_vGamePanel.OrNull()?.a_vBattlefieldPlayerListCtrl.OrNull()?.OnButtonPlayerList();
        base.OnHeroPlaced();
    }

    /// <summary>Counts a kill. After a certain number of kills, the player is praised in the chat.</summary>
    public override void OnKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender)
    {
        bool bIsPraised =
            vAttacker.a_iKILL == KQ_FormulaData.GetBattleFieldMessageKillCount(iSelect: 0)
            || vAttacker.a_iKILL == KQ_FormulaData.GetBattleFieldMessageKillCount(iSelect: 1);
        if (bIsPraised && vAttacker == Play.a_vMainChar)
            Play.AddKillMessage(vAttacker);

        vDefender.a_iKICK_DEATH++;
    }

    public override KQ_MissionConditionType BossCondition => KQ_MissionConditionType.battlefield_item_acquisition;

    public override CC_RECORD CreateDamageRecord(List<long> vIDs, List<int> vDamage) =>
        new CC_BATTLEFIELDINFO { m_lstUserID = vIDs, m_iDamage = vDamage };

    /// <summary>
    /// Counts down how long each player of the own team may still do nothing. Each attack restarts their countdown.
    /// When it is over, the team can vote to remove the player.
    /// </summary>
    public override void UpdateIdlePlayers()
    {
        var vRules = Play.StageRow?.a_vStageBattleFieldData;
        if (vRules == null)
            return;

        foreach (var (_, vChar) in Play.a_vDicCHARs)
        {
            if (!vChar.Exists() || vChar.a_vTeam != Play.a_vMainChar!.a_vTeam)
                continue;

            bool bIsAttacking = vChar.a_vActiveSkill != null;
            vChar.a_fNOTATTACKTIME = bIsAttacking ? vRules.a_fNoActionTime : vChar.a_fNOTATTACKTIME - Time.Delta;
        }
    }

    /// <summary>
    /// Ends the battle when its time is over: announces the winner, and lets the boss die. The boss's health is a tug
    /// of war: it starts at half, the blue team raises it, and the red team lowers it. So the blue team wins above
    /// half, and nobody wins at exactly half.
    /// </summary>
    public void Decide()
    {
        var vBoss = Play.Bosses().FirstOrDefault().OrNull();
        if (vBoss == null || vBoss.IsDead())
            return;

        int iBlueShare = vBoss.a_iHP;
        int iRedShare = vBoss.a_iMaxHP - vBoss.a_iHP;
        if (iBlueShare != iRedShare)
        {
            var eWinner = iBlueShare > iRedShare ? KQ_TeamType.Blue : KQ_TeamType.Red;
            AnnounceWinner((byte)eWinner);
            ClaimDrops(vBoss, (byte)eWinner);
        }

        vBoss.Start(vBoss.OnDIE());
    }

    /// <summary>Announces the winner, and whether another boss will appear.</summary>
    protected override void OnBossKill(KQ_UnitBase vBoss, byte btTeam)
    {
        base.OnBossKill(vBoss, btTeam);
        AnnounceWinner(btTeam);

        // For the next boss, everybody's share of the damage begins at 0 again.
        Play.a_vGamePanel.OrNull()?.a_vBattlefieldPlayerListCtrl.OrNull()?.InitContributeLabel();
        Play.StopBattleFieldFury();

        // No boss appears during the extra time. The players already know that: a notice at its beginning says so.
        if (KQ_AccountCtrl.a_eBattleStatus == KQ_BattleStatusType.start)
        {
            string strNoticeKey = HasTimeForNextBoss
                ? "text_key_battlefield_next_boss"
                : "text_key_battlefield_last_boss";
            KQ_ChatCtrl.SystemNotice(Localization.Get(strNoticeKey));
        }
    }

    /// <summary>
    /// Whether another boss will appear before the extra time begins. The opening hours include the extra time.
    /// </summary>
    private bool HasTimeForNextBoss
    {
        get
        {
            bool bIsKnown = Play.GetBattleSchedule(KQ_BattleScheduleType.battlefield, out _, out var dtEnd);
            if (!bIsKnown)
                return true;

            double dSecondsLeft = (dtEnd - Time.DeviceNow).TotalSeconds;
            return dSecondsLeft > KQ_BattleFieldData.ExtraSeconds + KQ_BattleFieldData.SecondsBetweenBosses;
        }
    }

    /// <summary>Shows a banner that says whether the player's team has won.</summary>
    private void AnnounceWinner(byte btTeam) =>
        Play.ShowBanner(Play.a_vMainChar.OrNull()?.m_btTEAM == btTeam ? WonBanner : LostBanner);
}
