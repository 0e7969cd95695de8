using static Orvane.Game.KQ_TopMenuCtrl.KQ_MenuObjects;

namespace Orvane.Game;

// Boxes for currencies, and for points and keys that recharge over time.
public partial class KQ_TopMenuCtrl
{
    private const long Million = 1_000_000;
    private const int SecondsPerHour = 3600;

    // Special values in place of the seconds until the next charge.
    private const int FullyCharged = -1;
    private const int UnknownTime = -2;

    // In this class, "Life" alone would mean the inherited property.
    private const KQ_MenuObjects AdventurePoints = KQ_MenuObjects.Life;

    public Label? m_vSuppressionText;
    public Label? m_vFriendText;
    public Label? m_vGoldText;
    public Label? m_vFamePointText;
    public Label? m_vOdinText;
    public Label? m_vAPText;
    public Label? m_vCostumeStoneTEXT;
    public Label? m_vAncientTicketText;

    /// <summary>Time until the next adventure point is added.</summary>
    public Label? m_vAPChargeText;

    /// <summary>Number of keys. The index is a <see cref="KQ_KeyType"/>.</summary>
    public Label?[]? m_vKeyTexts;

    /// <summary>Time until the next key is added. The index is a <see cref="KQ_KeyType"/>.</summary>
    public Label?[]? m_vKeyChargeTexts;

    // Last values shown for resources that recharge.
    private readonly Dictionary<KQ_ResourceType, (long Amount, int SecondsLeft)> m_dicShownCharges = [];

    /// <summary>Returns the channel number that players see: the last five digits of a room's group id.</summary>
    public static int ChannelNumber(int iGroupID) => iGroupID % 100_000;

    /// <summary>Updates the boxes with the player's gold and other resources.</summary>
    public virtual void ResetTopValue()
    {
        // These points are always shown in full. UpdateBox shortens large amounts.
        if (IsPartShown(Suppression))
            ResetWealth(m_vSuppressionText, Account.a_lSuppressionPoint);

        UpdateBox(Friend, m_vFriendText, Account.a_iFriendshipPoint);
        UpdateBox(Gold, m_vGoldText, Account.a_lGold);
        UpdateBox(FamePoint, m_vFamePointText, Account.a_lFame);
        UpdateBox(Odin, m_vOdinText, Account.a_lOdin);
        UpdateBox(AdventurePoints, m_vAPText, Account.a_lAdventurePoint);
        UpdateBox(CostumeStone, m_vCostumeStoneTEXT, Account.a_lCostumeUpgradeStone);
        UpdateBox(btt_ancient_ticket, m_vAncientTicketText, Account.a_lAncientTicket);

        // UpdateCharges skips values that are already shown. Forget them, so that it writes all labels again.
        m_dicShownCharges.Clear();
        UpdateCharges();
    }

    /// <summary>Shows either fame or gold.</summary>
    public void ShowFamePoint(bool bActive)
    {
        SetPartActive(FamePoint, bActive);
        SetPartActive(Gold, !bActive);
        ResetTopValue();
    }

    public void ShowCostumeStone()
    {
        SetPartActive(AdventurePoints, false);
        SetPartActive(Friend, false);
        SetPartActive(CostumeStone, true);
        ResetTopValue();
    }

    public void ResetChannelID(KQ_Session? vHOST)
    {
        if (!IsPartShown(Channel) || vHOST is not { a_eType: GROUP_TYPE.GAME_ROOM })
            return;

        var vLabel = GetActiveOBJ(Channel)!.Find<Label>();
        ResetFormatKEY(vLabel, "text_key_ui_world_local_format", ChannelNumber(vHOST.a_iGroupID));
    }

    /// <summary>Updates the keys that the current style shows.</summary>
    public void UpdateKeysHoldings()
    {
        switch (m_eMenuType)
        {
            case KQ_MenuStyle.DaliyDungeonPrepare:
                UpdateKeyHolding(KQ_KeyType.Daliy, DaliyKey);
                break;
            case KQ_MenuStyle.KayaPrepare:
                UpdateKeyHolding(KQ_KeyType.Kaya, KayaKey);
                break;
            case KQ_MenuStyle.RaidDungeonPrepare:
                UpdateKeyHolding(KQ_KeyType.Raid, RaidKey);
                break;
            case KQ_MenuStyle.ArenaPrepare:
                UpdateKeyHolding(KQ_KeyType.Arena, ArenaKey);
                break;
            case KQ_MenuStyle.RealTimeRaid:
                UpdateKeyHolding(KQ_KeyType.RealTimeRaid, RealTimeRaidKey);
                break;
            case KQ_MenuStyle.Guild:
                UpdateGuildWarKeys();
                break;
        }
    }

    public void UpdateKeyHolding(KQ_KeyType eKEY, KQ_MenuObjects eOBJ)
    {
        if (Account.GetCharacterDB() == null)
            return;

        var eType = KQ_ResourceData.GetContentsResourceType(eKEY);
        UpdateChargeTime(eType, m_vKeyTexts.At((int)eKEY), m_vKeyChargeTexts.At((int)eKEY), eOBJ);
    }

    /// <summary>Updates the amount of a resource that recharges, and the time until its next charge.</summary>
    /// <param name="eOBJ">Part of the bar that contains the labels. Nothing is updated while it is hidden.</param>
    public void UpdateChargeTime(KQ_ResourceType eType, Label? vKeyText, Label? vChargeText, KQ_MenuObjects eOBJ)
    {
        if (!vKeyText.Exists() || !vChargeText.Exists() || !IsPartShown(eOBJ))
            return;

        if (KQ_ResourceData.GetData(eType) is not { a_iCountMAX: > 0, a_iChargeTime: > 0 } vRow)
            return;

        var lAmount = Account.GetResources(eType);
        var iSecondsLeft = lAmount >= vRow.a_iCountMAX ? FullyCharged : GetSecondsToNextCharge(vRow);

        // PERF: runs every frame. Writing a label allocates, so only changed values are written.
        var bWasShown = m_dicShownCharges.TryGetValue(eType, out var vShown);
        m_dicShownCharges[eType] = (lAmount, iSecondsLeft);
        if (!bWasShown || vShown.SecondsLeft != iSecondsLeft)
            ShowChargeTime(vChargeText, iSecondsLeft);

        if (!bWasShown || vShown.Amount != lAmount)
            ShowChargeAmount(vKeyText, lAmount, vRow.a_iCountMAX);
    }

    /// <summary>Rounds down to whole hours if more than an hour is left, because no minutes are shown then.</summary>
    private static int GetSecondsToNextCharge(KQ_ResourceData vRow)
    {
        var dtLastCharge = Account.GetResourceChargeTime(vRow.a_eType);
        if (dtLastCharge == DateTime.MaxValue)
            return UnknownTime;

        var dPeriod = vRow.a_iChargeTime * 60.0;
        var dPassed = (Account.GetServerDateNow() - dtLastCharge).TotalSeconds;
        var iSecondsLeft = (int)Math.Clamp(dPeriod - dPassed, 0, dPeriod);
        return iSecondsLeft < SecondsPerHour ? iSecondsLeft : iSecondsLeft / SecondsPerHour * SecondsPerHour;
    }

    private void ShowChargeTime(Label vLabel, int iSecondsLeft)
    {
        if (iSecondsLeft == UnknownTime)
            vLabel.Text = "";
        else if (iSecondsLeft == FullyCharged)
            ResetFormatKEY(vLabel, "text_key_ui_max");
        else if (iSecondsLeft < SecondsPerHour)
            ResetFormatKEY(vLabel, "text_key_ui_format_time", iSecondsLeft / 60, iSecondsLeft % 60);
        else
            ResetFormatKEY(vLabel, "text_key_ui_hour_small", iSecondsLeft / SecondsPerHour);
    }

    private void ShowChargeAmount(Label vLabel, long lAmount, int iMaximum)
    {
        if (lAmount < Million)
            ResetFormatKEY(vLabel, "text_key_format_val_per_max_val", lAmount, iMaximum);
        else
            ResetFormatKEY(vLabel, "text_key_ui_format_val_tween", lAmount / 1000, iMaximum);
    }

    private void UpdateCharges()
    {
        UpdateChargeTime(KQ_ResourceType.adv_point, m_vAPText, m_vAPChargeText, AdventurePoints);
        UpdateKeysHoldings();
    }

    /// <summary>Shows the key of the guild war that is being held.</summary>
    private void UpdateGuildWarKeys()
    {
        var eState = KQ_AccountCtrl.a_eWarState;
        if (eState != KQ_GuildWarState.Nothing && Account.GetCharacterDB() != null)
        {
            SetPartActive(TerritoryKey, eState == KQ_GuildWarState.Territory);
            SetPartActive(PlunderKey, eState == KQ_GuildWarState.Plunder);
        }

        UpdateKeyHolding(KQ_KeyType.Territory, TerritoryKey);
        UpdateKeyHolding(KQ_KeyType.Plunder, PlunderKey);
    }

    private void UpdateBox(KQ_MenuObjects eBox, Label? vLabel, long lAmount)
    {
        // Some screens have the label without a box. Their label is always updated.
        var vBox = GetActiveOBJ(eBox);
        if (!vBox.Exists() || vBox.Active)
            ResetWealthK(vLabel, lAmount);
    }
}
