namespace Orvane.Game;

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
        // Each side has the boss ahead, and the other side beyond it.
        LookFromPlace();
        Play.a_vGamePanel.OrNull()?.a_vBattlefieldPlayerListCtrl.OrNull()?.OnButtonPlayerList();
        base.OnHeroPlaced();
    }

    public override void OnKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender)
    {
        if (
            vAttacker == Play.a_vMainChar
            && (
                vAttacker.a_iKILL == KQ_FormulaData.GetBattleFieldMessageKillCount(0)
                || vAttacker.a_iKILL == KQ_FormulaData.GetBattleFieldMessageKillCount(1)
            )
        )
        {
            Play.AddKillMessage(vAttacker);
        }

        vDefender.a_iKICK_DEATH++;
    }

    public override KQ_MissionConditionType BossCondition => KQ_MissionConditionType.battlefield_item_acquisition;

    public override CC_RECORD CreateDamageRecord(List<long> vIDs, List<int> vDamage) =>
        new CC_BATTLEFIELDINFO { m_lstUserID = vIDs, m_iDamage = vDamage };

    /// <summary>The service may put out who does nothing for long, and his own side can vote for it.</summary>
    public override void UpdateIdlePlayers()
    {
        if (Play.Row?.a_vStageBattleFieldData is not { } vField)
            return;

        foreach (var (_, vChar) in Play.a_vDicCHARs)
        {
            if (vChar.Exists() && vChar.a_vTeam == Play.a_vMainChar!.a_vTeam)
            {
                vChar.a_fNOTATTACKTIME =
                    vChar.a_vActiveSkill != null ? vField.a_fNoActionTime : vChar.a_fNOTATTACKTIME - Time.Delta;
            }
        }
    }

    /// <summary>The time is over, and the boss falls to the side that has done more.</summary>
    public void Decide()
    {
        if (Play.Bosses().FirstOrDefault().OrNull() is not { } vBoss || vBoss.IsDead())
            return;

        var iLead = vBoss.a_iHP.CompareTo(vBoss.a_iMaxHP - vBoss.a_iHP);
        if (iLead != 0)
        {
            var btWinner = (byte)(iLead > 0 ? KQ_TeamType.Blue : KQ_TeamType.Red);
            AnnounceWinner(btWinner);
            ClaimDrops(vBoss, btWinner);
        }

        vBoss.Start(vBoss.OnDIE());
    }

    protected override void OnBossKill(KQ_UnitBase vBoss, byte btTeam)
    {
        base.OnBossKill(vBoss, btTeam);
        AnnounceWinner(btTeam);
        Play.a_vGamePanel.OrNull()?.a_vBattlefieldPlayerListCtrl.OrNull()?.InitContributeLabel();
        Play.StopBattleFieldFury();

        // In extra time none follows, which is announced as that begins.
        if (KQ_AccountCtrl.a_eBattleStatus == KQ_BattleStatusType.start)
        {
            KQ_ChatCtrl.SystemNotice(
                Localization.Get(IsOneMoreDue ? "text_key_battlefield_next_boss" : "text_key_battlefield_last_boss")
            );
        }
    }

    // None is called any more once the extra time has begun, with which the schedule ends.
    private bool IsOneMoreDue =>
        !Play.GetBattleSchedule(KQ_BattleScheduleType.battlefield, out _, out var dtEnd)
        || (dtEnd - Time.DeviceNow).TotalSeconds
            > KQ_BattleFieldData.ExtraSeconds + KQ_BattleFieldData.SecondsBetweenBosses;

    private void AnnounceWinner(byte btTeam)
    {
        Play.a_vGamePanel.OrNull()?.a_vBattlefieldPlayerListCtrl.OrNull()?.m_vScore.OrNull()?.SetActive(false);
        Play.ShowBanner(Play.a_vMainChar.OrNull()?.m_btTEAM == btTeam ? WonBanner : LostBanner);
    }
}
