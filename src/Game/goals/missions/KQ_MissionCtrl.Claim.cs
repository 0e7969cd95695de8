using static Orvane.Game.KQ_MissionRewardType;

namespace Orvane.Game;

// From the Claim button to the box that names the reward.
public partial class KQ_MissionCtrl
{
    public void OnReceiveButtonClick()
    {
        if (m_vMission?.a_vMissionData is { a_eRewardType: UpgradeStone_bundle } vBundle)
            CurrentScreen?.OpenUpgradeStoneSelector(vBundle.a_iRewardGroupID, this);
        else
            ReceiveReward();
    }

    public void ReceiveReward() => BeginClaim(m_vMission, KQ_MissionData.NoElement, m_vMission?.a_iRewardValue ?? 0);

    /// <summary>The element of a bundle has been chosen. This row may show another mission by now.</summary>
    public void ReceiveReward(KQ_MissionBase vMission, int iElement, int iCount)
    {
        if (Missions.Missions.Contains(vMission))
            BeginClaim(vMission, (byte)(iElement + 1), iCount);
        else
            CurrentScreen?.ShowMessage(Localization.Get("text_key_mission_run_out"));
    }

    private static string DescribeReward(KQ_MissionData vData, byte btElement, int iCount)
    {
        string Named(string? strKEY) => KQ_Mail.Describe(Localization.Get(strKEY), iCount);
        string Resource(KQ_ResourceType eType) => Named(KQ_ResourceData.GetData(eType)?.a_strNameKey);

        switch (vData.a_eRewardType)
        {
            case gold:
                return Localization.Format("text_key_ui_format_accpet_gold", iCount);
            case cash:
                return Localization.Format("text_key_ui_format_accpet_odin", iCount);
            case advpoint:
                return Localization.Format("text_key_ui_format_accpet_life", iCount);
            case famepoint:
                return Localization.Format("text_key_ui_format_accpet_reputation", iCount);
            case halcon:
                return Resource(KQ_ResourceType.fire_halcon + vData.a_iRewardGroupID);
            case UpgradeStone_bundle:
                return Resource(KQ_ResourceType.fire_halcon + btElement - 1);
            case halcon_random when KQ_ShopMGR.a_inst.a_vRandResourceItem is [var vDrawn, ..]:
                iCount = vDrawn.a_iValue;
                return Resource(vDrawn.a_eType);
            case item:
                var strName = Account.GetItem(a_vLIST.FirstOrDefault())?.a_vItemData?.a_strNameKey;
                return iCount > 1
                    ? Localization.Format("text_key_ui_format_accpet_item_multi", Localization.Get(strName), iCount - 1)
                    : Named(strName);
            default:
                return Resource(IconKinds.ResourceOfReward.GetValueOrDefault(vData.a_eRewardType));
        }
    }

    // On the manager: the row may be filled anew or be gone before the claim is over.
    private void BeginClaim(KQ_MissionBase? vMission, byte btElement, int iCount)
    {
        if (vMission is { a_bClaimable: true } && !Missions.a_bClaiming)
            Missions.Start(Claim(vMission, m_vCtrl, btElement, iCount));
    }

    private IEnumerator Claim(KQ_MissionBase vMission, KQ_MissionInfoCtrl? vPopup, byte btElement, int iCount)
    {
        string? strMessage = null;

        // An exploration has its next goal as soon as it is paid.
        var vData = vMission.a_vMissionData;
        Missions.a_bClaiming = true;
        try
        {
            yield return Account.DoAPI_MISSION_GETREWARD(vMission, btElement, () =>
            {
                strMessage = Localization.Format("text_key_mission_received", DescribeReward(vData, btElement, iCount));
                Account.Mission_GetReward();
            });
        }
        finally
        {
            Missions.a_bClaiming = false;
        }

        vPopup.OrNull()?.OnClaimEnded(strMessage != null);
        if (strMessage == null || CurrentScreen is not { } vScreen)
            yield break;

        // The box would give away what is on the cards.
        vScreen.OnMissionRewarded();
        while (vScreen.Exists() && vScreen.a_vShopResultCTRL.Exists())
            yield return null;

        OnGetRewardResultMessageBox(vScreen, strMessage);
    }

    private static void OnGetRewardResultMessageBox(KQ_UIBase vScreen, string strMessage) =>
        vScreen.OrNull()?.ShowGainMessage(strMessage);
}
