namespace Orvane.Game;

// A free fighter's grade and his streak of kills, which glows while it is his best.
public partial class KQ_FieldPlayerListItemCtrl
{
    internal void ShowGrade(KQ_CharacterCtrl vChar)
    {
        if (IsStale(LabelKind.freefight_grade, vChar.a_iFreeFightPoint))
        {
            var vGrade = Account.GetCharacterDB() is { } vDB
                ? KQ_MeleeGradeData.GetCurrentMeleeGradeData(vDB.a_eMeleeLeagueMax, vChar.a_iFreeFightPoint)
                : null;
            ResetFormatKEY(GetLabel(LabelKind.freefight_grade), "text_key_ui_format_val", $"{vGrade?.a_eGradeType}");
        }

        var (iStreak, iBest) = (vChar.a_iContinuityKILL, vChar.a_iBestContinuityKILL);
        if (!IsStale(LabelKind.freefight_kill, iStreak, iBest))
            return;

        ResetFormatKEY(GetLabel(LabelKind.freefight_kill), "text_key_format_num_per_num", iStreak, iBest);
        foreach (var eKind in new[] { LabelKind.freefight_kill_title, LabelKind.freefight_kill })
        {
            GetLabel(eKind).OrNull()?.Owner.SetActive(true);
            if (GetLabel(eKind).OrNull()?.Owner.Get<Tween>().OrNull() is { } vGlow)
            {
                vGlow.ResetToStart();
                vGlow.Enabled = iBest > 0 && iStreak >= iBest;
            }
        }
    }
}
