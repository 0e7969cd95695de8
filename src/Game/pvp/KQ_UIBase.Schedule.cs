namespace Orvane.Game;

// The timetable of the battles that open by the clock. The room sends it, and it outlives the screen that got it.
public partial class KQ_UIBase
{
    private const int EasiestBattlefieldID = 10060100;

    public virtual void OnBattleSchedule(int[] vStarts, int[] vDurations)
    {
        var iCount = Math.Min(Math.Min(vStarts.Length, vDurations.Length), (int)KQ_BattleScheduleType.count);
        for (var i = 0; i < iCount; i++)
            Shared.m_vBattleSCHEDULEs[i] = new KQ_BattleSchedule { m_iStart = vStarts[i], m_iDuration = vDurations[i] };
    }

    /// <summary>
    /// The running or next window of that battle, by this machine's clock. False until the room has told it.
    /// </summary>
    public bool GetBattleSchedule(KQ_BattleScheduleType eType, out DateTime dtStart, out DateTime dtEnd)
    {
        dtStart = dtEnd = DateTime.MinValue;
        if (Shared.m_vBattleSCHEDULEs.ElementAtOrDefault((int)eType) is not { } vSchedule)
            return false;

        var dtNow = Account.GetServerDateNow();
        var bDaily = eType is KQ_BattleScheduleType.plunder or KQ_BattleScheduleType.melee;
        var dtOpens = bDaily ? vSchedule.StartEveryDay(dtNow) : vSchedule.StartEveryOtherHour(dtNow);
        dtStart = Time.DeviceNow + (dtOpens - dtNow);
        dtEnd = dtStart.AddSeconds(vSchedule.m_iDuration);
        return true;
    }

    /// <summary>
    /// The hour and minute of the battlefield's next opening, also during the extra time of the last one.
    /// </summary>
    public string? NextBattlefieldTime()
    {
        if (!GetBattleSchedule(KQ_BattleScheduleType.battlefield, out var dtStart, out _))
            return null;

        var bOver = KQ_AccountCtrl.a_eBattleStatus > KQ_BattleStatusType.start && dtStart < Time.DeviceNow;
        return TextFormatter.Clock(dtStart.AddHours(bOver ? 2 : 0));
    }

    public virtual void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord)
    {
        if ((KQ_BattleStatusType)vRecord.btStatus == KQ_AccountCtrl.a_eBattleStatus)
            return;

        KQ_AccountCtrl.a_eBattleStatus = (KQ_BattleStatusType)vRecord.btStatus;
        AnnounceStatus(
            EasiestBattlefieldID,
            vRecord.iSecond,
            KQ_AccountCtrl.a_eBattleStatus switch
            {
                KQ_BattleStatusType.normal => "text_key_ui_battle_status_msg0",
                KQ_BattleStatusType.ready => "text_key_ui_battle_status_msg1",
                KQ_BattleStatusType.start => "text_key_ui_battle_status_msg2",
                KQ_BattleStatusType.addition => "text_key_ui_battle_status_msg5",
                KQ_BattleStatusType.reward => "text_key_ui_battle_status_msg4",
                _ => null,
            }
        );
    }

    public virtual void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord)
    {
        if ((KQ_FreeFightStatusType)vRecord.btStatus == KQ_AccountCtrl.a_eFreeFightStatus)
            return;

        KQ_AccountCtrl.a_eFreeFightStatus = (KQ_FreeFightStatusType)vRecord.btStatus;
        AnnounceStatus(
            ArenaMatching.StageID,
            vRecord.iSecond,
            KQ_AccountCtrl.a_eFreeFightStatus switch
            {
                KQ_FreeFightStatusType.normal => "text_key_ui_melee_status_msg3",
                KQ_FreeFightStatusType.ready => "text_key_ui_melee_status_msg0",
                KQ_FreeFightStatusType.start => "text_key_ui_melee_status_msg1",
                _ => null,
            }
        );
    }

    private static void AnnounceStatus(int iStageID, int iSeconds, string? strKEY)
    {
        if (strKEY != null)
            KQ_ChatCtrl.SystemNotice(Localization.Format(strKEY, GetTimeToFormat(iSeconds)), iStageID);
    }

    private sealed partial class AllScreens
    {
        public readonly KQ_BattleSchedule?[] m_vBattleSCHEDULEs = new KQ_BattleSchedule?[
            (int)KQ_BattleScheduleType.count
        ];
    }
}
