namespace Orvane.Game;

// Reads another player's hero, with items, skills and costumes, into the same classes as the player's own hero.
public partial class KQ_AccountCtrl
{
    // Numbers of columns in a reply: for the options of an item, and for the levels of a skill.
    public const int OptionColumns = 3;
    public const int LevelColumns = 3;

    /// <summary>
    /// Placeholders for the hero that <see cref="DoAPI_FRIENDDETAILINFO"/> passes to its callback. A callback that gets
    /// more arguments is created with these first, and the reply replaces them.
    /// </summary>
    public static object?[] HeroToLoad =>
        [null, null, null, null, 0L, (byte)0, "", KQ_GuildListBase.NoSymbol, KQ_GearSetType.none];

    /// <summary>Loads another player's hero for their profile.</summary>
    /// <param name="onFinish">
    /// Gets gear, skills, costumes, ancient sets, experience, class ID, guild name, guild symbol and gear set.
    /// </param>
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
    ) =>
        // The handler of the reply runs the callback.
        LoadBehindWaitPopup(STEP.API_FRIENDDETAILINFO, onFinish: null, $"{iGameDB}", lFriendNo, onFinish);

    public virtual void OnAPI_FRIENDDETAILINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        Reply(vRESULT, bERROR)
            .OnError(-1, "text_key_friend_no_hero")
            .Apply(vReply => OnAPI_FRIEND_DETAIL_INFO(vReply, vResponse), vResponse);

    /// <summary>
    /// Puts the loaded hero into the first arguments of the callback. The hero is read into the same record as a bot.
    /// </summary>
    private static void OnAPI_FRIEND_DETAIL_INFO(JsonNode vReply, Callback? vResponse)
    {
        if (vResponse == null)
            return;

        var vHero = ReadHero(vReply, iFirstTable: 0);

        // The order is that of the parameters of KQ_FriendScreenCtrl.DoFriendDetailInfo.
        object?[] vHeroValues =
        [
            vHero.a_vBotITEMs,
            vHero.a_vBOTSKILLs!.OfType<KQ_CharSkillBase>().ToArray(),
            vHero.a_vBOTCOSTUMEs,
            vHero.a_vANCIENTs,
            vHero.a_lBotExp,
            (byte)vHero.a_eBotClassType,
            vHero.a_strGuildName,
            vHero.a_iGuildSymbolID,
            vHero.a_eGearSet,
        ];
        foreach (var (i, vValue) in vHeroValues.Index())
            vResponse.SetValue(i, vValue);
    }

    /// <summary>Creates an item from a row. Returns null if the game has no such item.</summary>
    internal static KQ_GearItem? ReadFriendGear(JsonNode vRow)
    {
        var vData = KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, "ITEM ID"));
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(vData);
        if (vItem == null)
            return null;

        for (var i = 1; i <= OptionColumns; i++)
        {
            var iOption = KQ_JSONCtrl.GetINT(vRow, $"OPTION {i}");
            var fRate = KQ_JSONCtrl.GetFLOAT(vRow, $"OPTION RATE {i}");
            AddOption(vItem, iOption, fRate);
        }

        vItem.a_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, "ITEM GRADE");
        vItem.a_iUpgrade = KQ_JSONCtrl.GetBYTE(vRow, "ITEM LEVEL");
        vItem.a_iReinforce = KQ_JSONCtrl.GetBYTE(vRow, "Reinforce");
        vItem.a_iTranscendence = KQ_JSONCtrl.GetBYTE(vRow, "Transcendence");
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        return vItem;
    }

    private static void AddOption(KQ_GearItem vItem, int iOption, float fRate)
    {
        var vOptionData = KQ_GlobalChartMGR.a_inst.GetOption(iOption);
        if (vOptionData == null)
            return;

        var vOption = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(vOptionData, vItem.a_vItemData, fRate);
        vOption.UpdateSTATs();
        vItem.a_dicItemOptions.TryAdd(vOptionData.a_eStatType, vOption);
    }

    /// <summary>Creates a learned and equipped skill from a row. Returns null if the game has no such skill.</summary>
    private static KQ_CharSkillBase? ReadFriendSkill(JsonNode vRow)
    {
        var iSkill = KQ_JSONCtrl.GetINT(vRow, "SKILL ID");
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iSkill);
        var vSkill = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vData);
        if (vSkill == null)
            return null;

        var vLevels = vSkill.a_iSkillLevel ?? [];
        for (var i = 0; i < Math.Min(LevelColumns, vLevels.Length); i++)
            vLevels[i] = KQ_JSONCtrl.GetBYTE(vRow, $"SKILL LEVEL {i}");

        vSkill.a_IsEquip = true;
        vSkill.a_IsLearning = true;
        vSkill.UpdateSTATs();
        return vSkill;
    }

    private static KQ_CostumeItem? ReadFriendCostume(JsonNode vRow)
    {
        var iCostume = KQ_JSONCtrl.GetINT(vRow, "ITEM ID");
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, iCostume);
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

    // Skills, costumes and ancient sets are in the same tables in all replies with another player's hero.

    private static KQ_CharSkillBase[] ReadFriendSkills(JsonNode vReply) =>
        [.. vReply.Rows("table2").Select(ReadFriendSkill).OfType<KQ_CharSkillBase>()];

    /// <summary>Reads the equipped costumes. Returns null if the player has none.</summary>
    private static KQ_CostumeItem?[]? ReadFriendCostumes(JsonNode vReply)
    {
        var vRows = vReply.Rows("table3");
        return vRows.Count > 0 ? [.. vRows.Select(ReadFriendCostume)] : null;
    }

    /// <summary>Reads the ancient sets. Returns null if the player has none.</summary>
    private static KQ_AncientForce[]? ReadFriendSets(JsonNode vReply)
    {
        var vRows = vReply.Rows("table4");
        return vRows.Count > 0 ? [.. vRows.Select(ReadFriendSet)] : null;
    }
}
