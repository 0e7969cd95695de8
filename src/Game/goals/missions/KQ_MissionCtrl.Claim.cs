using static Orvane.Game.KQ_MissionRewardType;

namespace Orvane.Game;

// Claims the reward of a mission and shows it.
public partial class KQ_MissionCtrl
{
    /// <summary>Claims the reward. If it is a bundle, the player first chooses what they want from it.</summary>
    public void OnReceiveButtonClick()
    {
        var vData = m_vMission?.a_vMissionData;
        if (vData is { a_eRewardType: UpgradeStone_bundle })
            CurrentScreen?.OpenUpgradeStoneSelector(vData.a_iRewardGroupID, this);
        else
            ReceiveReward();
    }

    public void ReceiveReward() => StartClaim(m_vMission, KQ_MissionData.NoElement, m_vMission?.a_iRewardValue ?? 0);

    /// <summary>Claims a bundle after the player has chosen an element.</summary>
    /// <param name="vMission">The mission with the bundle. This row may show another mission now.</param>
    /// <param name="iElement">The chosen element, beginning with 0.</param>
    public void ReceiveReward(KQ_MissionBase vMission, int iElement, int iCount)
    {
        if (Missions.Missions.Contains(vMission))
            StartClaim(vMission, (byte)(iElement + 1), iCount);
        else
            CurrentScreen?.ShowMessage(Localization.Get("text_key_mission_run_out"));
    }

    /// <summary>Returns amount and name of a claimed reward, such as "500 gold".</summary>
    /// <param name="btElement">
    /// The element that the player has chosen from a bundle, beginning with 1. Not used for other rewards.
    /// </param>
    private static string DescribeReward(KQ_MissionData vData, byte btElement, int iCount)
    {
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
                // For a halcon, this column has its element.
                var iElement = vData.a_iRewardGroupID;
                return DescribeResource(HalconOf(iElement), iCount);
            case UpgradeStone_bundle:
                var iChosenElement = btElement - 1;
                return DescribeResource(HalconOf(iChosenElement), iCount);
            case halcon_random when KQ_ShopMGR.a_inst.a_vRandResourceItem is [var vDrawn, ..]:
                // The service has drawn it, and the reply was read into this list.
                return DescribeResource(vDrawn.a_eType, vDrawn.a_iValue);
            case item:
                return DescribeItems(iCount);
            default:
                return DescribeResource(IconKinds.ResourceOfReward.GetValueOrDefault(vData.a_eRewardType), iCount);
        }
    }

    /// <summary>Returns the halcon of an element. The elements begin with 0, which is fire.</summary>
    private static KQ_ResourceType HalconOf(int iElement) => KQ_ResourceType.fire_halcon + iElement;

    private static string DescribeResource(KQ_ResourceType eType, int iCount) =>
        KQ_Mail.NameWithAmount(Localization.Get(KQ_ResourceData.GetData(eType)?.a_strNameKey), iCount);

    /// <summary>Returns the name of the first claimed item, and the number of the others.</summary>
    private static string DescribeItems(int iCount)
    {
        var vFirstItem = Account.GetItem(a_vLIST.FirstOrDefault());
        var strName = Localization.Get(vFirstItem?.a_vItemData?.a_strNameKey);
        return iCount > 1
            ? Localization.Format("text_key_ui_format_accpet_item_multi", strName, iCount - 1)
            : KQ_Mail.NameWithAmount(strName, iCount);
    }

    /// <summary>
    /// Starts to claim a reward, unless another claim is running. This runs on the manager, because the row can show
    /// another mission or be destroyed before the reply comes.
    /// </summary>
    private void StartClaim(KQ_MissionBase? vMission, byte btElement, int iCount)
    {
        if (vMission is { a_bClaimable: true } && !Missions.a_bClaiming)
            Missions.Start(Claim(vMission, m_vCtrl, btElement, iCount));
    }

    /// <summary>
    /// Claims a reward, updates the window with the missions, and tells the player what they have got.
    /// </summary>
    private IEnumerator Claim(KQ_MissionBase vMission, KQ_MissionInfoCtrl? vPopup, byte btElement, int iCount)
    {
        // OnPaid changes both when the player has got the reward.
        var bIsPaid = false;
        var strMessage = "";

        // Keep the row of the table: an exploration becomes another mission as soon as its reward is paid.
        var vData = vMission.a_vMissionData;
        Missions.a_bClaiming = true;
        try
        {
            yield return Account.DoAPI_MISSION_GETREWARD(vMission, btElement, OnPaid);
        }
        finally
        {
            Missions.a_bClaiming = false;
        }

        vPopup.OrNull()?.OnClaimEnded(bIsPaid);
        if (!bIsPaid || CurrentScreen is not { } vScreen)
            yield break;

        vScreen.OnMissionRewarded();
        yield return WaitForRewardCards(vScreen, vPopup);
        OnGetRewardResultMessageBox(vScreen, strMessage);

        void OnPaid()
        {
            bIsPaid = true;
            Client.State<LastReward>().m_fClaimedAt = Time.UnscaledNow;
            strMessage = Localization.Format("text_key_mission_received", DescribeReward(vData, btElement, iCount));

            // The reward is in the account already. If it was an item or was drawn, this shows it on cards.
            Account.Mission_GetReward();
        }
    }

    /// <summary>
    /// Waits until the player has turned the cards with the reward, because the message would tell what is on them.
    /// </summary>
    private static IEnumerator WaitForRewardCards(KQ_UIBase vScreen, KQ_MissionInfoCtrl? vPopup)
    {
        if (!vScreen.a_vShopResultCTRL.Exists())
            yield break;

        while (vScreen.Exists() && vScreen.a_vShopResultCTRL.Exists())
            yield return null;

        // While the cards covered the window, the keyboard focus could not go to the next reward.
        vPopup.OrNull()?.MoveFocusToNextReward();
    }

    private static void OnGetRewardResultMessageBox(KQ_UIBase vScreen, string strMessage) =>
        vScreen.OrNull()?.ShowGainMessage(strMessage);
}
