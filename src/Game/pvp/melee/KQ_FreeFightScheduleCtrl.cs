namespace Orvane.Game;

/// <summary>Popup with the times of the day's free fights, in the time of this computer.</summary>
public class KQ_FreeFightScheduleCtrl : KQ_SimpleComp
{
    /// <summary>
    /// Minutes by which the next free fight's time may differ from the list. The list and the time of the next one are
    /// calculated in different ways.
    /// </summary>
    private const int ToleranceMinutes = 5;

    private const int MinutesOfDay = 24 * 60;

    /// <summary>Number of later free fights that are visible below the marked one.</summary>
    private const int VisibleAhead = 4;

    [Needed]
    public ListView m_vList = null!;

    /// <summary>
    /// Lists the free fights and marks the current or next one. Returns false if the times are unknown.
    /// </summary>
    public bool ResetCTRL()
    {
        var vScreen = CurrentScreen;
        int[]? vStarts = KQ_ResMGR.a_inst.a_iMeleeStart;
        int[]? vDurations = KQ_ResMGR.a_inst.a_iMeleeDuration;
        if (vScreen == null || vStarts == null || vDurations == null || vStarts.Length != vDurations.Length)
            return false;

        vScreen.GetBattleSchedule(KQ_BattleScheduleType.melee, out var dtCurrentOrNext, out _);
        var vStartTimes = ToDeviceTimes(vStarts);
        bool[] vMarked = Array.ConvertAll(vStartTimes, dtStart => IsSameTimeOfDay(dtStart, dtCurrentOrNext));
        m_vList.Show(vStartTimes.Length, (KQ_FreeFightSequenceCtrl vRow, int i) =>
        {
            string strStart = TextFormatter.TimeOfDay(vStartTimes[i]);
            string strEnd = TextFormatter.TimeOfDay(vStartTimes[i].AddSeconds(vDurations[i]));
            vRow.ResetCTRL(i + 1, strStart, strEnd, bNear: vMarked[i]);
        });

        ScrollToMarked(vMarked);
        return true;
    }

    /// <summary>Shows the marked free fight and those after it. If none is marked, begins with the first.</summary>
    private void ScrollToMarked(bool[] vMarked)
    {
        int iFirstShown = Math.Max(0, Array.IndexOf(vMarked, true));
        m_vList.ScrollIntoView(Math.Min(iFirstShown + VisibleAhead, vMarked.Length - 1));
    }

    /// <summary>Converts seconds since the service's midnight to times on this computer's clock.</summary>
    private static DateTime[] ToDeviceTimes(int[] vSeconds)
    {
        var dtServiceMidnight = Time.DeviceNow - Account.GetServerDateNow().TimeOfDay;
        return Array.ConvertAll(vSeconds, iSeconds => dtServiceMidnight.AddSeconds(iSeconds));
    }

    /// <summary>True for about the same time, even on different days. The next free fight can be tomorrow.</summary>
    private static bool IsSameTimeOfDay(DateTime dtOne, DateTime dtOther)
    {
        double dMinutes = (dtOne - dtOther).TotalMinutes;
        return Math.Abs(Math.IEEERemainder(dMinutes, MinutesOfDay)) < ToleranceMinutes;
    }

    public void OnClose() => CurrentScreen?.DestroyUI(Owner);
}

/// <summary>Row of a free fight in the popup with the times.</summary>
public class KQ_FreeFightSequenceCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vRound = null!,
        m_vTime = null!;

    /// <summary>Marks the current or next free fight.</summary>
    [Needed]
    public SceneObject m_vCurrentIcon = null!;

    public void ResetCTRL(int iRound, string strStart, string strEnd, bool bNear)
    {
        ResetFormatKEY(m_vRound, "text_key_ui_melee_fomat_round", iRound);
        ResetFormatKEY(m_vTime, "text_key_format_val_swungdesh_val", strStart, strEnd);
        m_vCurrentIcon.SetActive(bNear);
    }
}
