using static Orvane.Game.KQ_StageType;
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

    private bool IsMercenaryRun => Stage.OrNone() is { a_eMercenaryKindType: not KQ_MercenaryKindType.None };

    private object?[] RewardLines => [Line.reward_label, Line.exp_title, Line.gold_title, LevelRow];

    public void ActiveSuccessUI(KQ_StageResult eGrade)
    {
        if (m_vStageData == null)
            return;

        ResetFormatKEY(m_vHeadline, "text_key_ui_result_cleared");
        switch (StageType)
        {
            case subjugate:
                ResetFormatKEY(m_vHeadline, "text_key_battlefield_over");
                ShowKills(m_vSubjugateCountLabel);
                break;
            case battlefield:
                ShowKills(m_vBattleFieldCountLabel);
                break;
            case daily or kaya:
                Hide(Gains, LevelRow, Success.perfect, Success.magnification, m_vBottomLine, m_vDecoBack, m_vRankDecoBack);
                Show(m_vSuccessFailTitle.At(0), StageType == kaya ? Success.btt_retry_kaya : Success.btt_retry_daily);
                Switch(StageType == daily, Success.btt_halcon_buy);
                break;
            case raid:
                Hide(LevelRow, Gains, m_vBottomLine, m_vDecoBack, m_vRankDecoBack);
                Show(Success.btt_retry_raid);
                break;
            case territory:
                Hide(LevelRow);
                break;
            case plunder:
                Hide(LevelRow, m_vRankDecoBack);
                Show(m_vSuccessFailTitle.At(0), Line.plunder_score_title, Line.personal_terri_point_title);
                break;
            case realtimeraid:
                ResetRealTimeRaidReward();
                Hide(LevelRow, m_vBottomLine, m_vDecoBack, m_vRankDecoBack);
                Show(Line.exp);
                ShowContributionRTRaid();
                eGrade = KQ_StageResult.Perfect;
                break;
            default:
                Show(Success.perfect + (int)eGrade);
                Switch(eGrade < KQ_StageResult.NotBad, Success.magnification);
                ResetFormatKEY(m_vHeadline, m_strGradeKEYs[(int)eGrade]);
                break;
        }

        ResetResultLineColor(GetResultColor(eGrade));
        ResetMagnification(eGrade);
        Show(Success.btt_go_lobby);
        if (Stage.OrNone() is { a_bTutorialSTAGE: false } vStage)
            OfferWaysOn(vStage, m_vStageData.a_vNext != null);
        else
            MakeMain(Success.btt_go_lobby);
    }

    public void ActivePauseUI()
    {
        ResetFormatKEY(m_vHeadline, "text_key_ui_result_paused");
        Show(m_vPauseGroups);
        Emphasise();
        Switch(StageType is subjugate or battlefield, Line.public_notice);
        switch (StageType)
        {
            case subjugate:
                ShowKills(m_vSubjugateCountLabel);
                if (IsMercenaryRun)
                    RealTimeRaidPointSet(Stage!);
                break;
            case battlefield:
                ShowKills(m_vBattleFieldCountLabel);
                break;
            case daily or kaya:
                Hide(Gains, LevelRow, m_vDecoBack);
                ShowStake();
                break;
            case raid:
                Hide(LevelRow, m_vRankDecoBack);
                ShowStake();
                ShowContribution();
                break;
            case territory or plunder:
                Hide(LevelRow);
                Switch(StageType == plunder, Line.plunder_notice);
                break;
            case melee:
                ShowMelee("text_key_melee_paused");
                break;
            case realtimeraid:
                ResetRealTimeRaidReward();
                Hide(LevelRow, m_vRankDecoBack);
                ShowContributionRTRaid();
                if (ObjectOf(m_vRealTimeRaidRewardICON).OrNone()?.Active != true)
                    ShowNote("text_key_raid_goes_on", "content_raid");
                break;
            case freefight:
                ShowFreeFight("text_key_ui_melee_result_notice", bDeath: false);
                break;
        }
    }

    /// <summary>The room is lost: the run has no grade, and can only be left.</summary>
    public void UnconnectState()
    {
        var bClosed = StageType == battlefield
            && KQ_AccountCtrl.a_eBattleStatus is KQ_BattleStatusType.normal or KQ_BattleStatusType.reward;
        ResetFormatKEY(m_vHeadline, bClosed ? "text_key_battlefield_over" : "text_key_ui_result_disconnected");
        Hide(Success.btt_retry_stage, Success.perfect, Success.good, Success.notbad, Success.magnification, Death.btt_free_rivival);
        ResetResultLineColor(GetResultColor(KQ_StageResult.Pause));
        PlayTween(KQ_StageResult.Pause);
    }

    /// <summary>A plunder that ends with its connection is lost, though the window was opened as for a success.</summary>
    public void FailNetWorkUI(KQ_StageType eType)
    {
        if (eType != plunder)
            return;

        m_bPlunderLost = true;
        Hide(m_vSuccessFailTitle);
        ResetGold(0, 0);
    }

    private void OfferWaysOn(KQ_PlayUI vStage, bool bHasNext)
    {
        Switch(StageType is not (subjugate or kaya or raid or daily or territory or plunder or realtimeraid), Success.btt_retry_stage);
        Switch(bHasNext && StageType != kaya, Success.btt_next_stage_enable);
        Switch(bHasNext && StageType == kaya, Success.btt_next_stage);
        if (StageType is subjugate or realtimeraid)
        {
            Hide(Success.btt_go_lobby);
            Show(Pause.btt_exit);
            MakeMain(Pause.btt_exit);
        }

        if (StageType is raid or realtimeraid)
            ResetMagnification(KQ_StageResult.None);
        else if (StageType == subjugate && IsMercenaryRun)
            RealTimeRaidPointSet(vStage);
        else if (StageType == territory)
            Write(Fail.btt_go_lobby, "text_key_ui_guild_lobby");

        // It stays hidden, but must never lead into a second battle that nobody has joined.
        if (StageType is territory or plunder && m_vSuccessGroups.At((int)Success.btt_retry_stage)?.Get<Button>() is { } vRetry)
        {
            vRetry.Clicked.Clear();
            vRetry.Clicked.Add(new Callback(this, nameof(OnFinishGuildTerritory)));
        }
    }

    private void ShowNote(string strKEY, string strEmblem)
    {
        Show(m_vNote);
        ResetFormatKEY(m_vNote, strKEY);
        m_vNoteEmblem.OrNone()?.SpriteName = strEmblem;
    }

    private void ShowKills(Label?[]? vCounts)
    {
        Hide(m_vRankDecoBack, LevelRow);
        Show(vCounts.At(0));
        if (m_vMainChar.Exists())
            ResetFormatKEY(vCounts.At(0), m_strValueKEY, StageType == subjugate ? m_vMainChar.a_iMonsterKILL : m_vMainChar.a_iKILL);
    }

    private void ShowFreeFight(string strExplainKEY, bool bDeath)
    {
        Hide(RewardLines, m_vRankDecoBack);
        Show(m_vFreeFightExplain);
        ResetLocalizeKEY(m_vFreeFightExplain, strExplainKEY);
        if (m_vMainChar.OrNone() is not { } vChar || m_vFreeFightValues == null)
            return;

        var iStreak = vChar.a_iContinuityKILL;
        Show(m_vFreeFights.At(0));
        Switch(!bDeath, Value(KQ_m_FreeFightValueType.main_continuity_kill));
        Switch(bDeath, Value(KQ_m_FreeFightValueType.continuity_kill_failure));
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.main_continuity_kill), "text_key_ui_continuity_kill", iStreak);
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.continuity_kill_failure), "text_key_ui_melee_multi_kill_fail", iStreak + 1);
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.continuity_kill), bDeath ? "text_key_format_shift" : m_strValueKEY, iStreak, 0);
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.point), m_strValueKEY, vChar.a_iFreeFightPoint);
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.accrue_kill), m_strValueKEY, vChar.a_iKILL);
        ResetFormatKEY(Value(KQ_m_FreeFightValueType.melee_attack_count), m_strValueKEY, vChar.a_iFreeFightAttackCount);
        if (vChar.a_vCharacterDB is { } vRecord
            && KQ_MeleeGradeData.GetCurrentMeleeGradeData(vRecord.a_eMeleeLeagueMax, (int)vChar.a_iFreeFightPoint) is { } vGrade)
            ResetFormatKEY(Value(KQ_m_FreeFightValueType.grade), m_strValueKEY, vGrade.a_eGradeType.ToString());

        foreach (var vTween in m_vContinuityKillTween ?? [])
            vTween.OrNone()?.Enabled = bDeath && iStreak > KQ_FormulaData.GetMeleeContinuityKillLimitLevel();

        Label? Value(KQ_m_FreeFightValueType eValue) => m_vFreeFightValues.At((int)eValue);
    }
}
