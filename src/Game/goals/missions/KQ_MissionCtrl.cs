using static Orvane.Game.KQ_MissionType;
using Category = Orvane.Game.KQ_MissionCategoryType;

namespace Orvane.Game;

/// <summary>
/// Shows a mission: as a row in a list, as a day of the attendance calendar, or as a line in another window. Templates
/// leave out the parts that they do not need.
/// </summary>
public partial class KQ_MissionCtrl : KQ_SimpleComp, ILiveView
{
    private const float SecondsAfterClaim = 1;

    public KQ_IconCtrl? m_vMissionRewardIconCtrl;
    public Sprite? m_vCategoryIMG;
    public Label? m_vTitle,
        m_vAttendDay,
        m_vProgress,
        m_vRewardVALUE;
    public CountdownLabel? m_vRemain;
    public ProgressBar? m_vProgressBar;
    public Button? m_vMoveBTN;
    public SceneObject? m_vReceiveBTN;

    /// <summary>
    /// Stamp on a finished mission. In the calendar, the stamp has an animation, and the day's reward is claimed when
    /// it ends.
    /// </summary>
    public SceneObject? m_vCompleteBTN;

    /// <summary>Lock on a challenge that the player can do only after the previous one.</summary>
    public SceneObject? m_vQuestionIMG;

    public SceneObject? m_vTodayIMG;

    private KQ_MissionBase? m_vMission;
    private KQ_MissionInfoCtrl? m_vCtrl;

    /// <summary>Serial numbers of the items in the reward that was claimed last.</summary>
    public static List<long> a_vLIST => Client.State<LastReward>().m_vSerials;

    [NotContent]
    public KQ_MissionBase? a_vMission
    {
        get => m_vMission;
        set => ResetMISSION(value);
    }

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    /// <summary>Says where in the game the player works on the mission.</summary>
    private Category MissionCategory => m_vMission?.a_vMissionData.a_vProgressCondition?.a_eCategory ?? Category.count;

    /// <summary>Amount of the reward. For a bundle, this is the amount of each of its choices.</summary>
    private int RewardCount
    {
        get
        {
            var vData = m_vMission!.a_vMissionData;
            if (vData.a_eRewardType != KQ_MissionRewardType.UpgradeStone_bundle)
                return m_vMission.a_iRewardValue;

            // The choices are the rows after that of the bundle.
            var vFirstChoice = KQ_ShopMGR.a_inst.GetShopData(vData.a_iRewardGroupID + 1);
            return vFirstChoice?.a_iCount ?? vData.a_iRewardValue;
        }
    }

    /// <summary>
    /// Returns the person in town with whom the player works on missions of a category, or <c>count</c> if there is
    /// none.
    /// </summary>
    public static KQ_ContentsMoveNPCType GetNPCType(Category eCategory) =>
        eCategory switch
        {
            Category.daydungeon or Category.earn_halcon => KQ_ContentsMoveNPCType.dayli,
            Category.arena => KQ_ContentsMoveNPCType.arena,
            Category.suppresion or Category.earn_gold or Category.earn_gear or Category.grow_char =>
                KQ_ContentsMoveNPCType.valor,
            Category.warzone => KQ_ContentsMoveNPCType.battlefield,
            Category.kaya => KQ_ContentsMoveNPCType.kaya,
            Category.raid or Category.realtimeraid => KQ_ContentsMoveNPCType.raid,
            _ => KQ_ContentsMoveNPCType.count,
        };

    public void SetMissionInfoCtrl(KQ_MissionInfoCtrl vCtrl) => m_vCtrl = vCtrl;

    /// <summary>Shows a mission.</summary>
    public void ResetMISSION(KQ_MissionBase? vMission)
    {
        if (vMission?.a_vMissionData is not { } vData)
            return;

        m_vMission = vMission;
        Owner.SetActive(true);
        m_vCategoryIMG.OrNull()?.SpriteName = PictureOf(MissionCategory);
        ResetFormatKEY(m_vTitle, vData.a_strTitleKey, vMission.a_vTitleValues);

        // In the calendars, the last two digits of the ID are the day.
        ResetFormatKEY(m_vAttendDay, "text_key_ui_attend_day", vData.a_iID % 100);
        ResetRemain(KQ_MissionMGR.EndOf(vData.a_eMissionType, vMission.a_lCreateTick));
        ResetProgress(vMission);
        ResetReward(vData);
        ResetButtons(vMission);
    }

    public void AddShownValues(ref StateHash hash)
    {
        if (m_vMission != null)
            hash.AddMission(m_vMission);
    }

    public void Redraw() => ResetMISSION(m_vMission);

    /// <summary>Shows whether this is the current day of the calendar.</summary>
    public void EnableTodayIMG(bool bToday) => m_vTodayIMG.OrNull()?.SetActive(bToday);

    /// <summary>Plays the animation of the stamp.</summary>
    public void EnableCompleteBTNTween()
    {
        m_vCompleteBTN.OrNull()?.SetActive(true);
        m_vCompleteBTN.OrNull()?.Get<Tween>().OrNull()?.Restart();
    }

    public void ShowRewardPopup()
    {
        if (m_vMission != null)
            CurrentScreen.OrNull()?.OpenRewardInfoCTRL().OrNull()?.ResetMissionReward(m_vMission, RewardCount);
    }

    /// <summary>
    /// Leads the player to the screen or to the person in town with whom they can work on the mission.
    /// </summary>
    public void OnMoveButtonClick()
    {
        // The list moves up after each claim. The last press of a fast player hits this button instead of a reward.
        var bHasJustClaimed = Time.UnscaledNow - Client.State<LastReward>().m_fClaimedAt < SecondsAfterClaim;
        if (bHasJustClaimed)
            return;

        var bNeedsAncientSet =
            m_vMission?.a_vMissionData.GetCondition(KQ_MissionConditionType.liberate_ancient_item_acquisition) != null;
        var bHasSelectedSet = Account.GetCharacterDB()?.a_vAncientForce != null;
        if (bNeedsAncientSet && !bHasSelectedSet)
        {
            CurrentScreen?.ShowMessage(Localization.Get("text_key_mission_not_ancient"));
            return;
        }

        if (SceneOf(MissionCategory) is { } strScene)
        {
            KQ_ResMGR.a_inst.LoadScene(strScene);
            return;
        }

        var eNPC = GetNPCType(MissionCategory);
        if (CurrentScreen.OrNull() is KQ_SquareUI vTown)
        {
            m_vCtrl.OrNull()?.Close();
            vTown.MoveToNPC(eNPC);
        }
        else
        {
            // The town leads the player there when it has been loaded.
            KQ_ResMGR.a_inst.a_eMoveToNPC = eNPC;
            KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);
        }
    }

    /// <summary>
    /// Returns the screen on which the player works on missions of a category, or null if they do that in town.
    /// </summary>
    private static string? SceneOf(Category eCategory) =>
        eCategory switch
        {
            Category.adventure or Category.earn_gold or Category.earn_gear => KQ_Constant.m_strSceneStage,
            Category.grow_gear => KQ_Constant.m_strSceneInven,
            Category.shop => KQ_Constant.m_strSceneShop,
            Category.guild => KQ_Constant.m_strSceneGuild,
            Category.ancientforce => KQ_Constant.m_strSceneAncientForce,
            _ => null,
        };

    private static string PictureOf(Category eCategory) =>
        eCategory switch
        {
            (>= Category.earn_gold and <= Category.grow_gear) or Category.shop or Category.ancientforce => "mission_02",
            Category.arena or Category.suppresion or Category.warzone => "mission_03",
            Category.social or Category.guild => "mission_04",
            _ => "mission_01",
        };

    /// <summary>Counts down to the end of the mission. Missions without an end have no countdown.</summary>
    private void ResetRemain(DateTime dtEnd)
    {
        var bHasEnd = dtEnd != DateTime.MaxValue;
        m_vRemain.OrNull()?.Owner.SetActive(bHasEnd);
        if (bHasEnd)
            m_vRemain.OrNull()?.RunUntil(dtEnd);
    }

    /// <summary>Shows how far the player has come, as numbers and as a bar.</summary>
    private void ResetProgress(KQ_MissionBase vMission)
    {
        var bCountsChallenges =
            vMission.a_vMissionData.GetCondition(KQ_MissionConditionType.challenge_complete) != null;
        var (iDone, iGoal) = bCountsChallenges ? GetChapterProgress(vMission) : GetOwnProgress(vMission);
        ResetFormatKEY(m_vProgress, "text_key_ui_mission_progress", iDone, iGoal);
        m_vProgressBar.OrNull()?.Value = Math.Clamp(iDone / (float)Math.Max(1, iGoal), 0, 1);
    }

    private static (int Done, int Goal) GetOwnProgress(KQ_MissionBase vMission)
    {
        var iDone = vMission.a_iProgressValue;
        var iGoal = vMission.a_vMissionData.a_iGoal;
        var bIsExploration = vMission.a_vMissionData.a_eMissionType == advloop;
        if (vMission.a_bFinished || (bIsExploration && iDone > iGoal))
            iDone = iGoal;

        return (iDone, iGoal);
    }

    /// <summary>
    /// The last challenge of a chapter is complete when the player has done all others of that chapter.
    /// </summary>
    private static (int Done, int Goal) GetChapterProgress(KQ_MissionBase vLastChallenge)
    {
        const int iOtherChallenges = KQ_MissionMGR.m_iCHALLENGE_MISSION_COUNT - 1;
        var iDone = ChallengesDoneInChapterOf(vLastChallenge.a_vMissionData);
        return (vLastChallenge.a_bComplete ? iOtherChallenges : iDone, iOtherChallenges);
    }

    private static int ChallengesDoneInChapterOf(KQ_MissionData vData)
    {
        var bIsCurrentChapter = KQ_MissionMGR.GetChallengeChapter(vData.a_iID) == Missions.a_iChallengeChapter;
        return bIsCurrentChapter ? Missions.a_iChallengeIndex : 0;
    }

    /// <summary>Shows a picture of the reward and its amount.</summary>
    private void ResetReward(KQ_MissionData vData)
    {
        m_vMissionRewardIconCtrl.OrNull()?.ShowMissionReward(vData.a_eRewardType, vData.a_iRewardGroupID);

        // Some rewards are drawn at random. They have a text of their own, which can contain the amount.
        if (vData.a_strItemRewardKey != "")
            ResetFormatKEY(m_vRewardVALUE, vData.a_strItemRewardKey, RewardCount);
        else
            ResetWealthK(m_vRewardVALUE, RewardCount);
    }

    /// <summary>
    /// Shows the button that claims the reward, the one that leads to the mission, or the stamp on a finished mission.
    /// </summary>
    private void ResetButtons(KQ_MissionBase vMission)
    {
        var bIsChallenge = vMission.a_vMissionData.a_eMissionType == challenge;
        var bPreviousIsFinished = vMission.a_bLinkRewarded;
        var bLocked = bIsChallenge && !bPreviousIsFinished;
        m_vReceiveBTN.OrNull()?.SetActive(vMission.a_bClaimable);
        m_vCompleteBTN.OrNull()?.SetActive(vMission.a_bFinished);
        m_vQuestionIMG.OrNull()?.SetActive(bLocked);
        if (m_vMoveBTN.Exists())
            ResetMoveButton(m_vMoveBTN, bLocked, vMission.a_bComplete);
    }

    /// <summary>
    /// Shows the button that leads to the place of the mission. If the mission is locked or has no place, the button
    /// only says so.
    /// </summary>
    private void ResetMoveButton(Button vButton, bool bLocked, bool bComplete)
    {
        var bHasPlace = SceneOf(MissionCategory) != null || GetNPCType(MissionCategory) != KQ_ContentsMoveNPCType.count;
        vButton.Owner.SetActive(bLocked || !bComplete);
        vButton.Usable = bHasPlace && !bLocked;
        vButton.Owner.Get<Tooltip>().OrNull()?.Text = bLocked ? "text_key_mission_locked_hint" : "";
        if (bLocked)
            ResetFormatKEY(vButton.Caption, "text_key_ui_button_lock");
        else
            ResetFormatKEY(vButton.Caption, bHasPlace ? "text_key_ui_button_enter" : "text_key_ui_mission_open");
    }

    private sealed class LastReward
    {
        public readonly List<long> m_vSerials = [];
        public float m_fClaimedAt = float.MinValue;
    }
}
