using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;
using Pause = Orvane.Game.KQ_ResultCtrl.ePauseGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

// Contents of the window for a victory, a pause and a lost room.
public partial class KQ_ResultCtrl
{
    /// <summary>[0] panel with the values of a free fight.</summary>
    public SceneObject?[]? m_vFreeFights;

    /// <summary>Values of a free fight. The index is a <see cref="KQ_m_FreeFightValueType"/>.</summary>
    public Label?[]? m_vFreeFightValues;

    /// <summary>Animations that play when a death has ended many kills in a row.</summary>
    public TintTween?[]? m_vContinuityKillTween;

    /// <summary>Explains how many points the free fight has brought.</summary>
    public LocalizedLabel? m_vFreeFightExplain;

    /// <summary>Text of the mode in the middle of the window, in place of the rewards.</summary>
    public Label? m_vNote;

    /// <summary>Picture above that text.</summary>
    public Sprite? m_vNoteEmblem;

    /// <summary>Parts that show rewards and the hero's level.</summary>
    private Part[] RewardLines => [Line.reward_label, Line.exp_title, Line.gold_title, LevelRow];

    /// <summary>Shows a victory, with its grade and the buttons that lead on.</summary>
    public void ActiveSuccessUI(KQ_StageResult eGrade)
    {
        if (m_vStageData == null)
            return;

        ResetFormatKEY(m_vHeadline, "text_key_ui_result_cleared");

        // A live raid has no grades. Every victory looks like a perfect one.
        if (Mode is LiveRaidMode)
            eGrade = KQ_StageResult.Perfect;

        Mode.ShowVictory(this, eGrade);
        ResetResultLineColor(GetResultColor(eGrade));

        // Shows by which factor the grade has raised the earnings.
        ResetMagnification(eGrade);
        Show(Success.btt_go_lobby);
        if (Stage.OrNull() is { a_bTutorialSTAGE: false } vStage)
            Mode.ShowNextButtons(this, vStage, m_vStageData.a_vNext != null);

        MakeOnlyButtonDefault();
    }

    /// <summary>Shows a pause.</summary>
    public void ActivePauseUI()
    {
        ResetFormatKEY(m_vHeadline, PauseKey);
        Show(m_vPauseGroups);
        HighlightEarningsAtRisk();

        // The exit button has no key here, because the back key closes the pause window.
        Hide(Line.public_notice, GetPauseUI(Pause.btt_exit).OrNull()?.FindChild("keycap"));
        Mode.ShowPause(this);
    }

    /// <summary>
    /// Shows that the connection to the room is lost for good. The run has no grade, and the player can only leave.
    /// </summary>
    public void UnconnectState()
    {
        // The room of a battlefield also closes when the battle is over. The headline then says that.
        var strBattleOverKey = (Mode as BattlefieldMode)?.ClosedKey;
        ResetFormatKEY(m_vHeadline, strBattleOverKey ?? "text_key_ui_result_disconnected");
        Hide(
            Success.btt_retry_stage,
            Success.perfect,
            Success.good,
            Success.notbad,
            Success.magnification,
            Death.btt_free_rivival
        );
        MakeOnlyButtonDefault();

        // As after a pause, the colour and the animation stand for neither a victory nor a defeat.
        ResetResultLineColor(GetResultColor(KQ_StageResult.Pause));
        PlayTween(KQ_StageResult.Pause);
    }

    /// <summary>
    /// Called when the connection to the room is lost for good. A plunder is then lost, although the window was opened
    /// as for a victory.
    /// </summary>
    public void FailNetWorkUI(KQ_StageType eType)
    {
        if (StageMode.Get(eType) is not PlunderMode)
            return;

        m_bForfeited = true;
        Hide(m_vSuccessFailTitle);
        ResetGold(0, 0);
    }

    internal void ResetHeadline(string strKEY) => ResetFormatKEY(m_vHeadline, strKEY);

    /// <summary>Shows an exit button in place of the one that leads to the lobby.</summary>
    internal void OfferExitAlone()
    {
        Hide(Success.btt_go_lobby);
        Show(Pause.btt_exit);
    }

    /// <summary>
    /// Shows a text of the mode with a picture, in place of the rewards or of the advice after a defeat. Not for a
    /// death: its countdown has a text of its own, <see cref="eLabelGroups.death_ask"/>.
    /// </summary>
    internal void ShowNote(string strKEY, string strEmblem, params object?[] vValues)
    {
        Hide(Line.reward_label, Fail.fail, Fail.btt_go_skill, Fail.btt_go_shop, Fail.btt_go_inven);
        Show(m_vNote);
        ResetFormatKEY(m_vNote, strKEY, vValues);
        m_vNoteEmblem.OrNull()?.SpriteName = strEmblem;
    }

    /// <summary>Shows the hero's kills in place of their level.</summary>
    /// <param name="vCount">Label for the number.</param>
    /// <param name="killsOf">Returns the kills that count in this mode.</param>
    internal void ShowKills(Label? vCount, Func<KQ_CharacterCtrl, int> killsOf)
    {
        Hide(LevelRow);
        Show(vCount);
        if (m_vMainChar.Exists())
            ResetFormatKEY(vCount, PlainValueKey, killsOf(m_vMainChar));
    }

    /// <summary>Shows the score of a free fight in place of the rewards.</summary>
    /// <param name="strExplainKEY">Text key of the explanation.</param>
    /// <param name="bDeath">True after a death, which ends the kills in a row.</param>
    internal void ShowFreeFight(string strExplainKEY, bool bDeath)
    {
        Hide(RewardLines);
        Show(m_vFreeFightExplain);
        ResetLocalizeKEY(m_vFreeFightExplain, strExplainKEY);
        if (m_vMainChar.OrNull() is not { } vChar || m_vFreeFightValues == null)
            return;

        const int OnlyPanel = 0;
        Show(m_vFreeFights.At(OnlyPanel));
        ShowKillsInRow(vChar.a_iContinuityKILL, bDeath);
        ShowValue(KQ_m_FreeFightValueType.point, vChar.a_iFreeFightPoint);
        ShowValue(KQ_m_FreeFightValueType.accrue_kill, vChar.a_iKILL);
        ShowValue(KQ_m_FreeFightValueType.melee_attack_count, vChar.a_iFreeFightAttackCount);
        if (FindFreeFightGrade(vChar) is { } vGrade)
            ShowValue(KQ_m_FreeFightValueType.grade, vGrade.a_eGradeType.ToString());

        void ShowValue(KQ_m_FreeFightValueType eValue, object vValue) =>
            ResetFormatKEY(GetFreeFightLabel(eValue), PlainValueKey, vValue);
    }

    /// <summary>If only one button is left to go on, it becomes the default button, whatever the mode.</summary>
    private void MakeOnlyButtonDefault()
    {
        var vButtons = GetSuccessUI(Success.btt_go_lobby).OrNull()?.Parent?.Children;
        var vActiveButtons = vButtons?.Where(static vButton => vButton.Active).ToArray();
        if (vActiveButtons is [var vOnlyButton])
            SetDefaultButton(vOnlyButton);
    }

    /// <summary>Returns the grade that the hero has reached with their points in this free fight.</summary>
    private static KQ_MeleeGradeData? FindFreeFightGrade(KQ_CharacterCtrl vChar)
    {
        if (vChar.a_vCharacterDB is not { } vHero)
            return null;

        return KQ_MeleeGradeData.GetCurrentMeleeGradeData(vHero.a_eMeleeLeagueMax, (int)vChar.a_iFreeFightPoint);
    }

    /// <summary>
    /// Shows how many players the hero has killed in a row. A death ends the row, and shows which number the hero has
    /// just missed.
    /// </summary>
    private void ShowKillsInRow(int iKills, bool bDeath)
    {
        var vTitle = GetFreeFightLabel(KQ_m_FreeFightValueType.main_continuity_kill);
        var vDeathTitle = GetFreeFightLabel(KQ_m_FreeFightValueType.continuity_kill_failure);
        SetPartsActive(!bDeath, vTitle);
        SetPartsActive(bDeath, vDeathTitle);
        ResetFormatKEY(vTitle, "text_key_ui_continuity_kill", iKills);
        ResetFormatKEY(vDeathTitle, "text_key_ui_melee_multi_kill_fail", iKills + 1);

        // After a death, this shows for example "5 › 0".
        var vCount = GetFreeFightLabel(KQ_m_FreeFightValueType.continuity_kill);
        ResetFormatKEY(vCount, bDeath ? "text_key_format_shift" : PlainValueKey, iKills, 0);

        var hasLostManyKills = bDeath && iKills > KQ_FormulaData.GetMeleeContinuityKillLimitLevel();
        foreach (var vTween in m_vContinuityKillTween ?? [])
            vTween.OrNull()?.Enabled = hasLostManyKills;
    }

    private Label? GetFreeFightLabel(KQ_m_FreeFightValueType eValue) => m_vFreeFightValues.At((int)eValue);
}
