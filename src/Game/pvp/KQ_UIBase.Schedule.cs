namespace Orvane.Game;

// The opening hours of modes. The room server sends them, and they are kept when another screen opens.
public partial class KQ_UIBase
{
    /// <summary>In place of a text key: this status is not announced.</summary>
    private const string? NoNotice = null;

    /// <summary>Notes the opening hours of all modes, by <see cref="KQ_BattleScheduleType"/>.</summary>
    public virtual void OnBattleSchedule(int[] vStarts, int[] vDurations)
    {
        int iSent = Math.Min(vStarts.Length, vDurations.Length);
        int iCount = Math.Min(iSent, (int)KQ_BattleScheduleType.count);
        for (int i = 0; i < iCount; i++)
            Shared.m_vBattleSCHEDULEs[i] = new KQ_BattleSchedule { m_iStart = vStarts[i], m_iDuration = vDurations[i] };
    }

    /// <summary>
    /// Returns the current or next opening hours of a mode, in the time of this computer. Returns false if the room
    /// server has not sent them yet.
    /// </summary>
    public bool GetBattleSchedule(KQ_BattleScheduleType eType, out DateTime dtStart, out DateTime dtEnd)
    {
        dtStart = DateTime.MinValue;
        dtEnd = DateTime.MinValue;
        var vSchedule = Shared.m_vBattleSCHEDULEs.ElementAtOrDefault((int)eType);
        if (vSchedule == null)
            return false;

        var dtNow = Account.GetServerDateNow();
        var bDaily = eType is KQ_BattleScheduleType.plunder or KQ_BattleScheduleType.melee;
        var dtOpens = bDaily ? vSchedule.StartEveryDay(dtNow) : vSchedule.StartEveryOtherHour(dtNow);
        dtStart = Time.DeviceNow + (dtOpens - dtNow);
        dtEnd = dtStart.AddSeconds(vSchedule.m_iDuration);
        return true;
    }

    /// <summary>
    /// Returns the time at which the battlefield opens next, or null if it is unknown. During the extra time of a
    /// battlefield, this is the next one, which opens two hours later.
    /// </summary>
    public string? NextBattlefieldTime()
    {
        bool bIsKnown = GetBattleSchedule(KQ_BattleScheduleType.battlefield, out var dtStart, out _);
        if (!bIsKnown)
            return null;

        bool bIsExtraTime = KQ_AccountCtrl.a_eBattleStatus > KQ_BattleStatusType.start && dtStart < Time.DeviceNow;
        return TextFormatter.TimeOfDay(bIsExtraTime ? dtStart.AddHours(2) : dtStart);
    }

    /// <summary>Notes the new phase of the battlefield, and announces it in the chat.</summary>
    public virtual void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord)
    {
        if ((KQ_BattleStatusType)vRecord.btStatus == KQ_AccountCtrl.a_eBattleStatus)
            return;

        KQ_AccountCtrl.a_eBattleStatus = (KQ_BattleStatusType)vRecord.btStatus;
        string? strNoticeKey = KQ_AccountCtrl.a_eBattleStatus switch
        {
            KQ_BattleStatusType.normal => "text_key_ui_battle_status_msg0",
            KQ_BattleStatusType.ready => "text_key_ui_battle_status_msg1",
            KQ_BattleStatusType.start => "text_key_ui_battle_status_msg2",
            KQ_BattleStatusType.addition => "text_key_ui_battle_status_msg5",
            KQ_BattleStatusType.reward => "text_key_ui_battle_status_msg4",
            _ => NoNotice,
        };
        AnnounceStatus(vRecord.iSecond, strNoticeKey);
    }

    /// <summary>Notes that free fights have opened or closed, and announces it in the chat.</summary>
    public virtual void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord)
    {
        if ((KQ_FreeFightStatusType)vRecord.btStatus == KQ_AccountCtrl.a_eFreeFightStatus)
            return;

        KQ_AccountCtrl.a_eFreeFightStatus = (KQ_FreeFightStatusType)vRecord.btStatus;
        string? strNoticeKey = KQ_AccountCtrl.a_eFreeFightStatus switch
        {
            KQ_FreeFightStatusType.normal => "text_key_ui_melee_status_msg3",
            KQ_FreeFightStatusType.ready => "text_key_ui_melee_status_msg0",
            KQ_FreeFightStatusType.start => "text_key_ui_melee_status_msg1",
            _ => NoNotice,
        };
        AnnounceStatus(vRecord.iSecond, strNoticeKey);
    }

    /// <summary>Writes a notice about a mode into the chat.</summary>
    /// <param name="iSeconds">Time that the notice mentions: how long the phase still lasts.</param>
    private static void AnnounceStatus(int iSeconds, string? strKEY)
    {
        if (strKEY != null)
            KQ_ChatCtrl.SystemNotice(Localization.Format(strKEY, GetTimeToFormat(iSeconds)));
    }

    private sealed partial class AllScreens
    {
        public readonly KQ_BattleSchedule?[] m_vBattleSCHEDULEs = new KQ_BattleSchedule?[
            (int)KQ_BattleScheduleType.count
        ];
    }
}
