namespace Orvane.Game;

/// <summary>Shows that a stage is locked, in the same way in all menus.</summary>
internal static class StageLock
{
    /// <summary>
    /// Returns the name of a stage. A stage on the world map also gets its number, because the map shows no names.
    /// </summary>
    public static string FormatName(KQ_StageData vStage)
    {
        var strName = Localization.Get(vStage.a_strNameKey);
        var bIsOnMap = vStage.a_eType == KQ_StageType.mission;
        return bIsOnMap
            ? Localization.Format("text_key_ui_format_stage_named", strName, vStage.a_iChapter, vStage.a_iMission)
            : strName;
    }

    /// <summary>Prepares the start button of a stage, and says which stage the player has to clear first.</summary>
    /// <param name="vStart">Start button.</param>
    /// <param name="vText">Label of the explanation. The caller hides it while the stage is open.</param>
    /// <param name="vRequired">Stage that has to be cleared first, or null if the stage is open.</param>
    public static void Show(Button vStart, Label vText, KQ_StageData? vRequired)
    {
        StyleStartButton(vStart, bReady: vRequired == null);
        if (vRequired == null)
            return;

        // The text contains the number of the stage, because the world map shows no names.
        vText.SetFormat(
            "text_key_ui_stage_locked",
            vRequired.a_iChapter,
            vRequired.a_iMission,
            new LocalizedText(vRequired.a_strNameKey)
        );
    }

    /// <summary>
    /// Makes a start button the default button. While the stage is locked or the player still has to choose something,
    /// the button looks disabled, but Enter still clicks it, and it says what is missing.
    /// </summary>
    public static void StyleStartButton(Button vStart, bool bReady)
    {
        vStart.Restyle(bReady ? "primary" : "barred");
        vStart.Shortcut = Key.Enter;
    }
}
