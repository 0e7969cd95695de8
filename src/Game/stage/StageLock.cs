namespace Orvane.Game;

/// <summary>How a stage that is not open yet looks wherever it can be chosen.</summary>
internal static class StageLock
{
    /// <summary>With the stage's number, since that is all that the map shows of it.</summary>
    public static void Tell(Label? vLabel, KQ_StageData vRequired) => vLabel.OrNone()?.SetFormat(
        "text_key_ui_stage_locked", vRequired.a_iChapter, vRequired.a_iMission, new LocalText(vRequired.a_strNameKey));

    /// <summary>A start that would be refused is not the amber button. It still answers, and keeps its key.</summary>
    public static void Invite(this Button vStart, bool bOpen)
    {
        vStart.Restyle(bOpen ? "primary" : "secondary");
        vStart.Shortcut = Key.Enter;
    }
}
