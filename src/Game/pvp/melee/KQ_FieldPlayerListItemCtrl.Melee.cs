namespace Orvane.Game;

// Grade and killing streak of a player in a free fight.
public partial class KQ_FieldPlayerListItemCtrl
{
    /// <summary>
    /// Updates grade and killing streak if they have changed. The streak glows while it is the player's best one.
    /// </summary>
    internal void ShowGrade(KQ_CharacterCtrl vChar)
    {
        if (RememberIfChanged(LabelKind.freefight_grade, vChar.a_iFreeFightPoint))
        {
            string strGrade = $"{vChar.GetMeleeGrade()?.a_eGradeType}";
            ResetFormatKEY(GetLabel(LabelKind.freefight_grade), "text_key_ui_format_val", strGrade);
        }

        int iStreak = vChar.a_iContinuityKILL;
        int iBestStreak = vChar.a_iBestContinuityKILL;
        if (!RememberIfChanged(LabelKind.freefight_kill, iStreak, iBestStreak))
            return;

        ResetFormatKEY(GetLabel(LabelKind.freefight_kill), "text_key_format_num_per_num", iStreak, iBestStreak);
        bool bIsBestStreak = iBestStreak > 0 && iStreak >= iBestStreak;
        ShowStreakLabel(LabelKind.freefight_kill_title, bIsBestStreak);
        ShowStreakLabel(LabelKind.freefight_kill, bIsBestStreak);
    }

    private void ShowStreakLabel(LabelKind eKind, bool bGlows)
    {
        var vLabelObject = GetLabel(eKind).OrNull()?.Owner;
        vLabelObject?.SetActive(true);

        var vGlow = vLabelObject?.Get<Tween>().OrNull();
        vGlow?.ResetToStart();
        vGlow?.Enabled = bGlows;
    }
}
