using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>
/// Base class of the fields: shared stages without an end, in which players come and go and their kills are counted.
/// </summary>
internal abstract partial class FieldMode : StageMode
{
    public override bool ShowsStars => false;

    public override bool RecordsClears => false;

    public override bool HasMonsterDrops => true;

    /// <summary>Header of the window that lists the drops of the field's bosses.</summary>
    public abstract KQ_ContentsRewardPopupCtrl.KQ_GameObj DropsHeader { get; }

    /// <summary>
    /// True if that window shows how long the round lasts, and false if it shows when the next one begins.
    /// </summary>
    public virtual bool ShowsRoundTime => ScheduleWhileClosed == null;

    /// <summary>Label that says which kills are counted.</summary>
    public abstract Line KillExplanation { get; }

    /// <summary>Returns the label for the number of kills, or null if the window has none.</summary>
    public abstract Label? FindKillLabel(KQ_ResultCtrl vWindow);

    /// <summary>Number of kills that count in this field.</summary>
    public abstract int KillsOf(KQ_CharacterCtrl vChar);

    /// <summary>Shows the gold that a player has earned in a field, and how much that is in a minute.</summary>
    public static void ShowGold(Label vLabel, long lTotal, long lSeconds)
    {
        if (lSeconds <= 0)
            lTotal = 0;

        var lPerMinute = lTotal > 0 ? lTotal / lSeconds * 60 : 0;
        if (lTotal < 1_000_000)
            vLabel.SetNumbers("text_key_ui_format_gain_gold_sec_min", lTotal, lPerMinute);
        else
            vLabel.SetNumbers("text_key_ui_format_gain_gold_sec_max", lTotal / 1000, lPerMinute);
    }

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade) => ShowKills(vWindow);

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        vWindow.Show(Line.public_notice);
        ShowKills(vWindow);
    }

    public override void Exit(KQ_ResultCtrl vWindow) => LeaveDuringFight(vWindow, vLoader: null);

    public override void LeaveForShop(KQ_ResultCtrl vWindow, KQ_SceneLoader vShop) => LeaveDuringFight(vWindow, vShop);

    protected void ShowKills(KQ_ResultCtrl vWindow) => vWindow.ShowKills(FindKillLabel(vWindow), KillsOf);
}
