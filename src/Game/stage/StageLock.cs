namespace Orvane.Game;

/// <summary>How a stage that is not open yet looks wherever it can be chosen.</summary>
internal static class StageLock
{
    /// <param name="vRequired">What must be cleared first, if anything.</param>
    public static void Show(Button vStart, Label vText, KQ_StageData? vRequired)
    {
        Dress(vStart, bOpen: vRequired == null);

        // With the stage's number, since that is all that the map shows of it.
        if (vRequired != null)
        {
            vText.SetFormat(
                "text_key_ui_stage_locked",
                vRequired.a_iChapter,
                vRequired.a_iMission,
                new LocalizedText(vRequired.a_strNameKey)
            );
        }
    }

    /// <summary>A start that would be refused is not the amber button. It still answers, and keeps its key.</summary>
    public static void Dress(Button vStart, bool bOpen)
    {
        vStart.Restyle(bOpen ? "primary" : "secondary");
        vStart.Shortcut = Key.Enter;
    }
}
