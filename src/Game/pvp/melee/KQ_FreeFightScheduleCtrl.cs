namespace Orvane.Game;

/// <summary>The day's rounds of the free fight, in this machine's time.</summary>
public class KQ_FreeFightScheduleCtrl : KQ_SimpleComp
{
    private const int NearMinutes = 5;

    /// <summary>So many later rounds are in sight below the marked one.</summary>
    private const int RoundsAhead = 4;

    [Needed]
    public ListView m_vList = null!;

    /// <summary>False while the room has not told the rounds.</summary>
    public bool ResetCTRL()
    {
        if (
            KQ_ResMGR.a_inst is not { a_iMeleeStart: { } vStarts, a_iMeleeDuration: { } vDurations }
            || vStarts.Length != vDurations.Length
            || CurrentScreen is not { } vScreen
        )
        {
            return false;
        }

        vScreen.GetBattleSchedule(KQ_BattleScheduleType.melee, out var dtNext, out _);
        var dtMidnight = Time.DeviceNow - Account.GetServerDateNow().TimeOfDay;
        m_vList.Show(vStarts.Length, (KQ_FreeFightSequenceCtrl vRow, int i) =>
            vRow.ResetCTRL(i + 1, ClockOf(StartOf(i)), ClockOf(StartOf(i).AddSeconds(vDurations[i])), IsNear(i))
        );
        m_vList.ScrollIntoView(
            Math.Min(Enumerable.Range(0, vStarts.Length).FirstOrDefault(IsNear) + RoundsAhead, vStarts.Length - 1)
        );
        return true;

        DateTime StartOf(int i) => dtMidnight.AddSeconds(vStarts[i]);

        bool IsNear(int i) =>
            StartOf(i).Hour == dtNext.Hour && Math.Abs(StartOf(i).Minute - dtNext.Minute) < NearMinutes;
    }

    public void OnClose() => CurrentScreen?.DestroyUI(Owner);

    /// <summary>To the nearest minute: this machine's clock may be a moment behind the service's.</summary>
    public static string ClockOf(DateTime dtTime) => $"{dtTime.AddSeconds(30):HH':'mm}";
}

/// <summary>One round of that list.</summary>
public class KQ_FreeFightSequenceCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vRound = null!,
        m_vTime = null!;

    /// <summary>Marks the running or next round.</summary>
    [Needed]
    public SceneObject m_vCurrentIcon = null!;

    public void ResetCTRL(int iRound, string strStart, string strEnd, bool bNear)
    {
        ResetFormatKEY(m_vRound, "text_key_ui_melee_fomat_round", iRound);
        ResetFormatKEY(m_vTime, "text_key_format_val_swungdesh_val", strStart, strEnd);
        m_vCurrentIcon.SetActive(bNear);
    }
}
