using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Game;

// The resources of the account: gold, odin, keys, tickets and so on.
public partial class KQ_AccountCtrl
{
    // There is a halcon for each element.
    private const int HalconCount = dark_halcon - fire_halcon + 1;

    // When each resource was recharged last.
    private readonly Dictionary<KQ_ResourceType, DateTime> m_vKeyChargeTime = [];
    private readonly OrderedDictionary<KQ_ResourceType, long> m_vResources = [];

    internal OrderedDictionary<KQ_ResourceType, long> a_dicResources => m_vResources;

    public long a_lGold
    {
        get => GetResources(gold);
        set => SetResources(gold, value);
    }

    public long a_lOdin
    {
        get => GetResources(odin);
        set => SetResources(odin, value);
    }

    public int a_iFriendshipPoint
    {
        get => (int)GetResources(friendship);
        set => SetResources(friendship, value);
    }

    public long a_lFame
    {
        get => GetResources(fame);
        set => SetResources(fame, value);
    }

    public long a_lCostumeUpgradeStone
    {
        get => GetResources(costume_stone);
        set => SetResources(costume_stone, value);
    }

    public int a_iBoostGOLDPoint
    {
        get => (int)GetResources(gold_boost);
        set => SetResources(gold_boost, value);
    }

    public int a_iBoostEXPPoint
    {
        get => (int)GetResources(exp_boost);
        set => SetResources(exp_boost, value);
    }

    public int a_iBoostITEMPoint
    {
        get => (int)GetResources(item_boost);
        set => SetResources(item_boost, value);
    }

    public int a_iBoostSUPPRESSIONPoint
    {
        get => (int)GetResources(suppress_boost);
        set => SetResources(suppress_boost, value);
    }

    public long a_lAdventurePoint
    {
        get => GetResources(adv_point);
        set => SetResources(adv_point, value);
    }

    public long a_lSuppressionPoint
    {
        get => GetResources(supp_point);
        set => SetResources(supp_point, value);
    }

    public int a_iHPPotion
    {
        get => (int)GetResources(hp_potion);
        set => SetResources(hp_potion, value);
    }

    public long a_lAncientTicket
    {
        get => GetResources(ancient_change_ticket);
        set => SetResources(ancient_change_ticket, value);
    }

    public long a_lFreeFightBuffTicket
    {
        get => GetResources(free_fight_buff_ticket);
        set => SetResources(free_fight_buff_ticket, value);
    }

    public long GetResources(KQ_ResourceType eType) => m_vResources.GetValueOrDefault(eType);

    public void SetResources(KQ_ResourceType eType, long lValue) => m_vResources[eType] = lValue;

    public void AddResources(KQ_ResourceType eType, long lValue) => SetResources(eType, GetResources(eType) + lValue);

    /// <summary>
    /// Recharges a resource after a charge period. Most resources get one unit. Keys for the Daily Dungeon and
    /// territories are filled up completely.
    /// </summary>
    /// <param name="dtDue">When the charge period has ended. Without it, it has ended now.</param>
    public void ChargeResource(KQ_ResourceType eType, DateTime? dtDue = null)
    {
        if (eType is not (daily_key or Territory_key) || !m_vResources.ContainsKey(eType))
            AddResources(eType, 1);
        else if (KQ_ResourceData.GetData(eType) is { } vData)
            SetResources(eType, vData.a_iCountMAX);

        m_vKeyChargeTime[eType] = dtDue ?? GetServerDateNow();
    }

    /// <summary>
    /// Returns when the current charge period began. Returns the latest possible date for a resource that was never
    /// recharged, so that its period never ends.
    /// </summary>
    public DateTime GetResourceChargeTime(KQ_ResourceType eType) =>
        m_vKeyChargeTime.GetValueOrDefault(eType, DateTime.MaxValue);

    /// <summary>Lets missions count halcons that the hero has earned.</summary>
    public void CheckResourceMission(KQ_ResourceType eType, long lValue)
    {
        if (eType is >= fire_halcon and <= dark_halcon)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.earn_halcon, (int)lValue);
    }

    public virtual int GetMineral(KQ_MineralType eType) => GetOfGroup(fire_halcon, costume_stone, (int)eType);

    public virtual int GetElementalHalcon(KQ_ElementType eType) => GetOfGroup(fire_halcon, dark_halcon, (int)eType);

    public virtual int GetBoost(KQ_BoostType eType) => GetOfGroup(gold_boost, suppress_boost, (int)eType);

    public virtual int GetAncientResources(KQ_AncientResourcesType eType) =>
        GetOfGroup(ancient_bless, ancient_change_ticket, (int)eType);

    public virtual int GetKey(KQ_KeyType eType) => GetOfGroup(daily_key, Plunder_key, (int)eType);

    /// <summary>Reads the changed resources from a reply, and lets missions count what the player has earned.</summary>
    /// <param name="vRESULT">A table with a row for each resource.</param>
    /// <param name="bAdd">True if the rows contain what is added, false if they contain the new amounts.</param>
    public void OnAPI_RESOURCE_UPDATE(
        JsonNode? vRESULT,
        bool bERROR = false,
        string? strERROR = null,
        bool bAdd = false
    )
    {
        if (vRESULT is not { Count: > 0 })
            return;

        var lGoldBefore = a_lGold;
        Span<int> vHalconsBefore = stackalloc int[HalconCount];
        for (var i = 0; i < HalconCount; i++)
            vHalconsBefore[i] = GetElementalHalcon((KQ_ElementType)i);

        foreach (var vRow in vRESULT)
            ReadResource((KQ_ResourceType)(int)KQ_JSONCtrl.GetLONG(vRow, m_strResourceTypeKEY), vRow, bAdd);

        ReportEarnings(lGoldBefore, vHalconsBefore);
    }

    /// <summary>
    /// Lets missions count the gold and the halcons (stones that upgrade items) that the player has earned since an
    /// earlier moment.
    /// </summary>
    /// <param name="vHalconsBefore">The halcons at that moment, by <see cref="KQ_ElementType"/>.</param>
    private void ReportEarnings(long lGoldBefore, ReadOnlySpan<int> vHalconsBefore)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        var lEarnedGold = a_lGold - lGoldBefore;
        if (lEarnedGold > 0)
        {
            var iCounted = (int)Math.Min(lEarnedGold, int.MaxValue);
            vMissions.AddMissionValue(KQ_MissionConditionType.earn_gold, iCounted);
        }

        var iEarnedHalcons = 0;
        for (var i = 0; i < HalconCount; i++)
        {
            var iEarned = GetElementalHalcon((KQ_ElementType)i) - vHalconsBefore[i];
            iEarnedHalcons += Math.Max(0, iEarned);
        }

        if (iEarnedHalcons > 0)
            vMissions.AddMissionValue(KQ_MissionConditionType.earn_halcon, iEarnedHalcons);

        vMissions.ProgressMission();
    }

    /// <summary>Reads the amount of a resource, and when it was recharged last.</summary>
    /// <param name="bAdd">True if the row contains what is added, false if it contains the new amount.</param>
    private void ReadResource(KQ_ResourceType eType, JsonNode vRow, bool bAdd)
    {
        var lAmount = GetResources(eType);
        if (bAdd)
            lAmount += KQ_JSONCtrl.GetLONG(vRow, m_strResourceCountKEY);
        else
            lAmount = KQ_JSONCtrl.GetLONG(vRow, m_strResourceCountKEY, lAmount);

        SetResources(eType, lAmount);
        m_vKeyChargeTime[eType] = KQ_JSONCtrl.GetDateTime(vRow, m_strResourceTimeKEY);
    }

    /// <summary>
    /// Returns the amount of a resource that is given as an index in a group. Returns 0 if it is out of range.
    /// </summary>
    private int GetOfGroup(KQ_ResourceType eFirst, KQ_ResourceType eLast, int iIndex) =>
        iIndex >= 0 && iIndex <= eLast - eFirst ? (int)GetResources(eFirst + iIndex) : 0;
}
