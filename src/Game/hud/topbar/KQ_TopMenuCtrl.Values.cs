using static Orvane.Game.KQ_TopMenuCtrl.KQ_MenuObjects;

namespace Orvane.Game;

// The boxes of wealth, and those of points and keys with their countdowns.
public partial class KQ_TopMenuCtrl
{
    /// <summary>A group's number ends in that of its channel or room.</summary>
    public const int RoomsOfGroup = 100_000;

    private const long Million = 1_000_000, Billion = 1_000_000_000;

    // Under its own name this part would be taken for the component's life.
    private const KQ_MenuObjects Points = KQ_MenuObjects.Life;

    private const int Hour = 3600;

    // In place of the seconds to the next charge.
    private const int Full = -1;
    private const int Unknown = -2;

    public Label? m_vSuppressionText;
    public Label? m_vFriendText;
    public Label? m_vGoldText;
    public Label? m_vFamePointText;
    public Label? m_vOdinText;
    public Label? m_vAPText;
    public Label? m_vCostumeStoneTEXT;
    public Label? m_vAncientTicketText;

    /// <summary>The time to the next adventure point.</summary>
    public Label? m_vAPChargeText;

    /// <summary>The keys held, by <see cref="KQ_KeyType"/>.</summary>
    public Label?[]? m_vKeyTexts;

    /// <summary>The time to the next key, by <see cref="KQ_KeyType"/>.</summary>
    public Label?[]? m_vKeyChargeTexts;

    // PERF: what each charging box shows, so that a frame in which nothing has changed writes nothing.
    private readonly Dictionary<KQ_ResourceType, (long Held, int Seconds)> m_dicShown = [];

    /// <summary>Shows the account's balances as they are now.</summary>
    public virtual void ResetTopValue()
    {
        if (Shows(Suppression))
            ResetWealth(m_vSuppressionText, Account.a_lSuppressionPoint);

        ResetBox(Friend, m_vFriendText, Account.a_iFriendshipPoint);
        ResetBox(Gold, m_vGoldText, Account.a_lGold);
        ResetBox(FamePoint, m_vFamePointText, Account.a_lFame);
        ResetBox(Odin, m_vOdinText, Account.a_lOdin);
        ResetBox(Points, m_vAPText, Account.a_lAdventurePoint);
        ResetBox(CostumeStone, m_vCostumeStoneTEXT, Account.a_lCostumeUpgradeStone);
        ResetBox(btt_ancient_ticket, m_vAncientTicketText, Account.a_lAncientTicket);
        m_dicShown.Clear();
        UpdateCharges();
    }

    /// <summary>Fame in place of gold, or the reverse.</summary>
    public void ShowFamePoint(bool bActive)
    {
        Show([FamePoint], bActive);
        Show([Gold], !bActive);
        ResetTopValue();
    }

    /// <summary>The shop's first box shows what its tab sells or trades, where no other box does; else friendship.</summary>
    public void ShowBalancesOf(KQ_ShopTabType eTab)
    {
        ShowFamePoint(eTab == KQ_ShopTabType.suppboost);
        Show([Friend, Points, CostumeStone], false);
        Show([eTab switch
        {
            KQ_ShopTabType.upgrade_stone => CostumeStone,
            KQ_ShopTabType.advpoint => Points,
            KQ_ShopTabType.jewel => FamePoint,
            _ => Friend,
        }]);
        ResetTopValue();
    }

    public void ShowCostumeStone()
    {
        Show([Points, Friend], false);
        Show([CostumeStone]);
        ResetTopValue();
    }

    public void ResetChannelID(KQ_Session? vHOST)
    {
        if (Shows(Channel) && vHOST is { a_eType: GROUP_TYPE.GAME_ROOM })
            ResetFormatKEY(GetActiveOBJ(Channel)!.Find<Label>(), "text_key_ui_world_local_format", vHOST.a_iGroupID % RoomsOfGroup);
    }

    public void UpdateKeysHoldings()
    {
        switch (m_eMenuType)
        {
            case KQ_MenuStyle.DaliyDungeonPrepare: UpdateKeyHolding(KQ_KeyType.Daliy, DaliyKey); break;
            case KQ_MenuStyle.KayaPrepare: UpdateKeyHolding(KQ_KeyType.Kaya, KayaKey); break;
            case KQ_MenuStyle.RaidDungeonPrepare: UpdateKeyHolding(KQ_KeyType.Raid, RaidKey); break;
            case KQ_MenuStyle.ArenaPrepare: UpdateKeyHolding(KQ_KeyType.Arena, ArenaKey); break;
            case KQ_MenuStyle.RealTimeRaid: UpdateKeyHolding(KQ_KeyType.RealTimeRaid, RealTimeRaidKey); break;
            case KQ_MenuStyle.Guild: UpdateWarKey(); break;
        }
    }

    public void UpdateKeyHolding(KQ_KeyType eKEY, KQ_MenuObjects eOBJ)
    {
        var eType = KQ_ResourceData.GetContentsResourceType(eKEY);
        if (Account.GetCharacterDB() != null)
            UpdateChargeTime(eType, m_vKeyTexts.At((int)eKEY), m_vKeyChargeTexts.At((int)eKEY), eOBJ);
    }

    public void UpdateChargeTime(KQ_ResourceType eType, Label? vKeyText, Label? vChargeText, KQ_MenuObjects eOBJ)
    {
        if (!vKeyText.Exists() || !vChargeText.Exists() || !Shows(eOBJ)
            || KQ_ResourceData.GetData(eType) is not { a_iCountMAX: > 0, a_iChargeTime: > 0 } vRow)
            return;

        var lHeld = Account.GetResources(eType);
        var iSeconds = lHeld >= vRow.a_iCountMAX ? Full : SecondsToCharge(vRow);
        var bKnown = m_dicShown.TryGetValue(eType, out var vShown);
        m_dicShown[eType] = (lHeld, iSeconds);
        if (!bKnown || vShown.Seconds != iSeconds)
            ShowCountdown(vChargeText, iSeconds);

        if (bKnown && vShown.Held == lHeld)
            return;

        if (lHeld < 1_000_000)
            ResetFormatKEY(vKeyText, "text_key_format_val_per_max_val", lHeld, vRow.a_iCountMAX);
        else
            ResetFormatKEY(vKeyText, "text_key_ui_format_val_tween", lHeld / 1000, vRow.a_iCountMAX);
    }

    /// <summary>From an hour on in whole hours, as it is shown.</summary>
    private static int SecondsToCharge(KQ_ResourceData vRow)
    {
        var dtCharged = Account.GetResourceChargeTime(vRow.a_eType);
        if (dtCharged == DateTime.MaxValue)
            return Unknown;

        var dPeriod = vRow.a_iChargeTime * 60.0;
        var iSeconds = (int)Math.Clamp(dPeriod - (Account.GetServerDateNow() - dtCharged).TotalSeconds, 0, dPeriod);
        return iSeconds < Hour ? iSeconds : iSeconds / Hour * Hour;
    }

    private void ShowCountdown(Label vLabel, int iSeconds)
    {
        if (iSeconds == Unknown)
            vLabel.Text = "";
        else if (iSeconds == Full)
            ResetFormatKEY(vLabel, "text_key_ui_max");
        else if (iSeconds < Hour)
            ResetFormatKEY(vLabel, "text_key_ui_format_time", iSeconds / 60, iSeconds % 60);
        else
            ResetFormatKEY(vLabel, "text_key_ui_hour_small", iSeconds / Hour);
    }

    private void UpdateCharges()
    {
        UpdateChargeTime(KQ_ResourceType.adv_point, m_vAPText, m_vAPChargeText, Points);
        UpdateKeysHoldings();
    }

    private void UpdateWarKey()
    {
        var eState = KQ_AccountCtrl.a_eWarState;
        if (eState != KQ_GuildWarState.Nothing && Account.GetCharacterDB() != null)
        {
            Show([TerritoryKey], eState == KQ_GuildWarState.Territory);
            Show([PlunderKey], eState == KQ_GuildWarState.Plunder);
        }

        UpdateKeyHolding(KQ_KeyType.Territory, TerritoryKey);
        UpdateKeyHolding(KQ_KeyType.Plunder, PlunderKey);
    }

    // A bar that has only labels, as the character screen's, has no parts to hide them with.
    private void ResetBox(KQ_MenuObjects eBox, Label? vLabel, long lValue)
    {
        if (GetActiveOBJ(eBox).OrNone() is { Active: false })
            return;

        // Even in thousands a billion would not fit into its box.
        if (lValue >= Billion)
            vLabel.OrNone()?.SetNumbers("text_key_ui_format_millions", lValue / Million);
        else
            ResetWealthK(vLabel, lValue);
    }
}
