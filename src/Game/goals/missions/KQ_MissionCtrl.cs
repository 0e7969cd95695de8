using static Orvane.Game.KQ_MissionType;
using Category = Orvane.Game.KQ_MissionCategoryType;

namespace Orvane.Game;

/// <summary>
/// One mission as a row of a list, a day of the calendar or a line in another window. Each form has only some parts.
/// </summary>
public partial class KQ_MissionCtrl : KQ_SimpleComp, ILiveView
{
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

    /// <summary>The stamp. In the calendar it has a tween, at whose end the day is claimed.</summary>
    public SceneObject? m_vCompleteBTN;

    /// <summary>The lock of a challenge whose turn has not come.</summary>
    public SceneObject? m_vQuestionIMG;

    public SceneObject? m_vTodayIMG;

    private KQ_MissionBase? m_vMission;
    private KQ_MissionInfoCtrl? m_vCtrl;

    /// <summary>The serials of the items that the last reward has brought.</summary>
    public static List<long> a_vLIST => Client.State<Received>().m_vSerials;

    [NotContent]
    public KQ_MissionBase? a_vMission
    {
        get => m_vMission;
        set => ResetMISSION(value);
    }

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    private Category Place => m_vMission?.a_vMissionData.a_vProgressCondition?.a_eCategory ?? Category.count;

    // A bundle shows how many stones each of its choices holds.
    private int RewardCount =>
        m_vMission!.a_vMissionData is { a_eRewardType: KQ_MissionRewardType.UpgradeStone_bundle } vBundle
            ? KQ_ShopMGR.a_inst.GetShopData(vBundle.a_iRewardGroupID + 1)?.a_iCount ?? vBundle.a_iRewardValue
            : m_vMission.a_iRewardValue;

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

    public void ResetMISSION(KQ_MissionBase? vMission)
    {
        if (vMission?.a_vMissionData is not { } vData)
            return;

        m_vMission = vMission;
        Owner.SetActive(true);
        m_vCategoryIMG.OrNull()?.SpriteName = PictureOf(Place);
        ResetFormatKEY(m_vTitle, vData.a_strTitleKey, vMission.a_vTitleValues);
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

    public void EnableTodayIMG(bool bToday) => m_vTodayIMG.OrNull()?.SetActive(bToday);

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

    /// <summary>Leads to the screen or to the person in town where the mission is done.</summary>
    public void OnMoveButtonClick()
    {
        var eNPC = GetNPCType(Place);
        if (
            m_vMission?.a_vMissionData.GetCondition(KQ_MissionConditionType.liberate_ancient_item_acquisition) != null
            && Account.GetCharacterDB()?.a_vAncientForce == null
        )
        {
            CurrentScreen?.ShowMessage(Localization.Get("text_key_mission_not_ancient"));
        }
        else if (Place == Category.shop)
        {
            CurrentScreen?.OpenShopGear();
        }
        else if (SceneOf(Place) is { } strScene)
        {
            KQ_ResMGR.a_inst.LoadScene(strScene);
        }
        else if (CurrentScreen.OrNull() is KQ_SquareUI vTown)
        {
            m_vCtrl.OrNull()?.Close();
            vTown.MoveToNPC(eNPC);
        }
        else
        {
            KQ_ResMGR.a_inst.a_eMoveToNPC = eNPC;
            KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);
        }
    }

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

    private void ResetRemain(DateTime dtEnd)
    {
        m_vRemain.OrNull()?.Owner.SetActive(dtEnd != DateTime.MaxValue);
        if (dtEnd != DateTime.MaxValue)
            m_vRemain.OrNull()?.RunUntil(dtEnd);
    }

    private void ResetProgress(KQ_MissionBase vMission)
    {
        var vData = vMission.a_vMissionData;
        var (iDone, iGoal) = (
            vMission.a_bFinished ? vData.a_iGoal : Math.Min(vMission.a_iProgressValue, vData.a_iGoal),
            vData.a_iGoal
        );
        if (vData.GetCondition(KQ_MissionConditionType.challenge_complete) != null)
        {
            iGoal = KQ_MissionMGR.PrizeIndex;
            iDone =
                vMission.a_bComplete ? iGoal
                : KQ_MissionMGR.GetChallengeChapter(vData.a_iID) == Missions.a_iChallengeChapter
                    ? Missions.a_iChallengeIndex
                : 0;
        }

        ResetFormatKEY(m_vProgress, "text_key_ui_mission_progress", iDone, iGoal);
        m_vProgressBar.OrNull()?.Value = Math.Clamp(iDone / (float)Math.Max(1, iGoal), 0, 1);
    }

    private void ResetReward(KQ_MissionData vData)
    {
        string? strExplain = null;
        m_vMissionRewardIconCtrl
            .OrNull()
            ?.MissionRewardResource(
                vData.a_eRewardType,
                vData.a_iRewardGroupID,
                KQ_IconCtrl.m_iPlainPicture,
                ref strExplain
            );
        if (vData.a_strItemRewardKey.Length > 0)
            ResetFormatKEY(m_vRewardVALUE, vData.a_strItemRewardKey, RewardCount);
        else
            ResetWealthK(m_vRewardVALUE, RewardCount);
    }

    private void ResetButtons(KQ_MissionBase vMission)
    {
        var bLocked = vMission is { a_vMissionData.a_eMissionType: challenge, a_bLinkRewarded: false };
        var bHasPlace = SceneOf(Place) != null || GetNPCType(Place) != KQ_ContentsMoveNPCType.count;
        m_vReceiveBTN.OrNull()?.SetActive(vMission.a_bClaimable);
        m_vCompleteBTN.OrNull()?.SetActive(vMission.a_bFinished);
        m_vQuestionIMG.OrNull()?.SetActive(bLocked);
        if (m_vMoveBTN.Exists())
        {
            m_vMoveBTN.Owner.SetActive(bLocked || !vMission.a_bComplete);
            m_vMoveBTN.Usable = !bLocked && bHasPlace;
            var strOpenKEY = bHasPlace ? "text_key_ui_button_enter" : "text_key_ui_mission_open";
            ResetFormatKEY(m_vMoveBTN.Caption, bLocked ? "text_key_ui_button_lock" : strOpenKEY);
        }
    }

    private sealed class Received
    {
        public readonly List<long> m_vSerials = [];
    }
}
