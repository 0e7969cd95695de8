using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;
using Pause = Orvane.Game.KQ_ResultCtrl.ePauseGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

// The screens of a success and of a pause.
public partial class KQ_ResultCtrl
{
    /// <summary>The first is the panel with the values of a free fight.</summary>
    public SceneObject?[]? m_vFreeFights;

    /// <summary>By <see cref="KQ_m_FreeFightValueType"/>.</summary>
    public Label?[]? m_vFreeFightValues;

    /// <summary>Mourn a long run of kills that a death has ended.</summary>
    public TintTween?[]? m_vContinuityKillTween;

    public LocalizedLabel? m_vFreeFightExplain;

    /// <summary>Stands with the mode's emblem where there are no rewards to list.</summary>
    public Label? m_vNote;

    public Sprite? m_vNoteEmblem;

    private Part[] RewardLines => [Line.reward_label, Line.exp_title, Line.gold_title, LevelRow];

    public void ActiveSuccessUI(KQ_StageResult eGrade)
    {
        if (m_vStageData == null)
            return;

        ResetFormatKEY(m_vHeadline, "text_key_ui_result_cleared");
        if (Mode is LiveRaidMode)
            eGrade = KQ_StageResult.Perfect;

        Mode.ShowVictory(this, eGrade);
        ResetResultLineColor(GetResultColor(eGrade));
        ResetMagnification(eGrade);
        Show(Success.btt_go_lobby);
        if (Stage.OrNull() is { a_bTutorialSTAGE: false } vStage)
            Mode.ShowNextButtons(this, vStage, m_vStageData.a_vNext != null);

        // Where there is only one way out, the same keys take it after every kind of stage.
        if (
            GetSuccessUI(Success.btt_go_lobby).OrNull()?.Parent?.Children.Where(static vWay => vWay.Active).ToArray()
            is [var vOnly]
        )
        {
            SetDefaultButton(vOnly);
        }
    }

    public void ActivePauseUI()
    {
        ResetFormatKEY(m_vHeadline, PauseKey);
        Show(m_vPauseGroups);
        Emphasise();
        Hide(Line.public_notice, GetPauseUI(Pause.btt_exit).OrNull()?.FindChild("keycap"));
        Mode.ShowPause(this);
    }

    /// <summary>The room is lost: the run has no grade, and can only be left.</summary>
    public void UnconnectState()
    {
        ResetFormatKEY(m_vHeadline, (Mode as BattlefieldMode)?.ClosedKey ?? "text_key_ui_result_disconnected");
        Hide(
            Success.btt_retry_stage,
            Success.perfect,
            Success.good,
            Success.notbad,
            Success.magnification,
            Death.btt_free_rivival
        );
        ResetResultLineColor(GetResultColor(KQ_StageResult.Pause));
        PlayTween(KQ_StageResult.Pause);
    }

    public void FailNetWorkUI(KQ_StageType eType)
    {
        if (StageMode.Get(eType) is PlunderMode)
            Forfeit();
    }

    /// <summary>It is lost, though the window was opened as for a success.</summary>
    private void Forfeit()
    {
        m_bForfeited = true;
        Hide(m_vSuccessFailTitle);
        ResetGold(0, 0);
    }

    internal void ResetHeadline(string strKEY) => ResetFormatKEY(m_vHeadline, strKEY);

    /// <summary>In place of the way to the lobby.</summary>
    internal void OfferExitAlone()
    {
        Hide(Success.btt_go_lobby);
        Show(Pause.btt_exit);
        ObjectOf(Pause.btt_exit).OrNull()?.Add(new MisclickGuard { IsExpected = true });
    }

    /// <summary>
    /// Takes the place of the rewards, and of what is said of a defeat. A fall has words of its own there, with its
    /// countdown: write <see cref="eLabelGroups.death_ask"/> in their place.
    /// </summary>
    internal void ShowNote(string strKEY, string strEmblem, params object?[] vValues)
    {
        Hide(Line.reward_label, Fail.fail, Fail.btt_go_skill, Fail.btt_go_shop, Fail.btt_go_inven);
        Show(m_vNote);
        ResetFormatKEY(m_vNote, strKEY, vValues);
        m_vNoteEmblem.OrNull()?.SpriteName = strEmblem;
    }

    internal void ShowKills(Label? vCount, Func<KQ_CharacterCtrl, int> killsOf)
    {
        Hide(LevelRow);
        Show(vCount);
        if (m_vMainChar.Exists())
            ResetFormatKEY(vCount, m_strValueKEY, killsOf(m_vMainChar));
    }

    internal void ShowFreeFight(string strExplainKEY, bool bDeath)
    {
        Hide(RewardLines);
        Show(m_vFreeFightExplain);
        ResetLocalizeKEY(m_vFreeFightExplain, strExplainKEY);
        if (m_vMainChar.OrNull() is not { } vChar || m_vFreeFightValues == null)
            return;

        var iStreak = vChar.a_iContinuityKILL;
        Show(m_vFreeFights.At(0));
        SetPartsActive(!bDeath, Value(KQ_m_FreeFightValueType.main_continuity_kill));
        SetPartsActive(bDeath, Value(KQ_m_FreeFightValueType.continuity_kill_failure));
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.main_continuity_kill), "text_key_ui_continuity_kill", iStreak);
        ResetFormatKEY(
            Value(KQ_m_FreeFightValueType.continuity_kill_failure),
            "text_key_ui_melee_multi_kill_fail",
            iStreak + 1
        );
        ResetFormatKEY(
            Value(KQ_m_FreeFightValueType.continuity_kill),
            bDeath ? "text_key_format_shift" : m_strValueKEY,
            iStreak,
            0
        );
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.point), m_strValueKEY, vChar.a_iFreeFightPoint);
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.accrue_kill), m_strValueKEY, vChar.a_iKILL);
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.melee_attack_count), m_strValueKEY, vChar.a_iFreeFightAttackCount);
        if (
            vChar.a_vCharacterDB is { } vRecord
            && KQ_MeleeGradeData.GetCurrentMeleeGradeData(vRecord.a_eMeleeLeagueMax, (int)vChar.a_iFreeFightPoint)
                is { } vGrade
        )
        {
            ResetFormatKEY(Value(KQ_m_FreeFightValueType.grade), m_strValueKEY, vGrade.a_eGradeType.ToString());
        }

        foreach (var vTween in m_vContinuityKillTween ?? [])
            vTween.OrNull()?.Enabled = bDeath && iStreak > KQ_FormulaData.GetMeleeContinuityKillLimitLevel();

        Label? Value(KQ_m_FreeFightValueType eValue) => m_vFreeFightValues.At((int)eValue);
    }
}
