namespace Orvane.Game;

// Another player's hero, rebuilt of the same objects as the own.
public partial class KQ_AccountCtrl
{
    private const int DetailPlaces = 3;

    /// <param name="onFinish">Gets gear, skills, costumes, ancient sets, experience, class id, guild name, guild
    /// symbol and gear set.</param>
    public virtual IEnumerator DoAPI_FRIENDDETAILINFO(
        long lFriendNo,
        int iGameDB,
        [CallbackArguments(
            typeof(KQ_GearItem[]),
            typeof(KQ_CharSkillBase[]),
            typeof(KQ_CostumeItem[]),
            typeof(KQ_AncientForce[]),
            typeof(long),
            typeof(byte),
            typeof(string),
            typeof(int),
            typeof(KQ_GearSetType)
        )]
            Callback? onFinish
    ) => LoadBehindWaitPopup(STEP.API_FRIENDDETAILINFO, null, $"{iGameDB}", lFriendNo, onFinish);

    public virtual void OnAPI_FRIENDDETAILINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        Reply(vRESULT, bERROR)
            .OnError(-1, "text_key_friend_no_hero")
            .Apply(vReply => OnAPI_FRIEND_DETAIL_INFO(vReply, vResponse), vResponse);

    private static void OnAPI_FRIEND_DETAIL_INFO(JsonNode vReply, Callback? vResponse)
    {
        var vHead = vReply["table0"]?[0];
        object?[] vValues =
        [
            vReply.Rows("table1").Select(ReadFriendGear).ToArray(),
            .. ReadFriendTables(vReply),
            KQ_JSONCtrl.GetLONG(vHead, "EXP"),
            KQ_JSONCtrl.GetBYTE(vHead, "CLASS ID"),
            KQ_JSONCtrl.Get(vHead, "Guild Name", ""),
            KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", -1),
            (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vHead, "Gear Set"),
        ];
        foreach (var (iPlace, vValue) in vValues.Index())
            vResponse?.SetValue(iPlace, vValue);
    }

    internal static KQ_GearItem? ReadFriendGear(JsonNode vRow)
    {
        var vData = KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, "ITEM ID"));
        if (KQ_ItemBase.CreateItem<KQ_GearItem>(vData) is not { } vItem)
            return null;

        for (var i = 1; i <= DetailPlaces; i++)
        {
            if (KQ_GlobalChartMGR.a_inst.GetOption(KQ_JSONCtrl.GetINT(vRow, $"OPTION {i}")) is not { } vOptionRow)
                continue;
            var vOption = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(
                vOptionRow,
                vData,
                KQ_JSONCtrl.GetFLOAT(vRow, $"OPTION RATE {i}")
            );
            vOption.UpdateSTATs();
            vItem.a_dicItemOptions.TryAdd(vOptionRow.a_eStatType, vOption);
        }

        vItem.a_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, "ITEM GRADE");
        vItem.a_iUpgrade = KQ_JSONCtrl.GetBYTE(vRow, "ITEM LEVEL");
        vItem.a_iReinforce = KQ_JSONCtrl.GetBYTE(vRow, "Reinforce");
        vItem.a_iTranscendence = KQ_JSONCtrl.GetBYTE(vRow, "Transcendence");
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        return vItem;
    }

    private static KQ_CharSkillBase? ReadFriendSkill(JsonNode vRow)
    {
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(
            KQ_ChartType.CharSkill,
            KQ_JSONCtrl.GetINT(vRow, "SKILL ID")
        );
        if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vData) is not { } vSkill)
            return null;

        for (var i = 0; i < Math.Min(DetailPlaces, vSkill.a_iSkillLevel?.Length ?? 0); i++)
            vSkill.a_iSkillLevel![i] = KQ_JSONCtrl.GetBYTE(vRow, $"SKILL LEVEL {i}");
        (vSkill.a_IsEquip, vSkill.a_IsLearning) = (true, true);
        vSkill.UpdateSTATs();
        return vSkill;
    }

    private static KQ_CostumeItem? ReadFriendCostume(JsonNode vRow)
    {
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(
            KQ_ChartType.CostumeItem,
            KQ_JSONCtrl.GetINT(vRow, "ITEM ID")
        );
        var vCostume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vData);
        vCostume?.Parse(vRow);
        vCostume?.UpdateSTATs();
        return vCostume;
    }

    private static KQ_AncientForce ReadFriendSet(JsonNode vRow) =>
        new(
            KQ_JSONCtrl.GetINT(vRow, "SetGroupID"),
            KQ_JSONCtrl.GetBYTE(vRow, "Applying") == 1,
            KQ_JSONCtrl.GetINT(vRow, "Liberate") == 1
        );

    /// <summary>
    /// Skills, costumes and ancient sets, which follow the gear in every reply that describes another player's hero.
    /// </summary>
    private static object?[] ReadFriendTables(JsonNode vReply) =>
        [
            vReply.Rows("table2").Select(ReadFriendSkill).OfType<KQ_CharSkillBase>().ToArray(),
            vReply.Rows("table3") is { Count: > 0 } vCostumes ? vCostumes.Select(ReadFriendCostume).ToArray() : null,
            vReply.Rows("table4") is { Count: > 0 } vSets ? vSets.Select(ReadFriendSet).ToArray() : null,
        ];
}
