namespace Orvane.Game;

// Web calls of the champion's statue in the town, and of the hall of honour.
public partial class KQ_AccountCtrl
{
    /// <summary>The statue of the arena's champion, or null on any other screen than the town.</summary>
    private static KQ_ChampionSculptureCtrl? Statue => (CurrentScreen as KQ_SquareUI)?.a_vChampionCTRL.OrNull();

    /// <summary>Loads who is the arena's champion. The callback only runs if this succeeds.</summary>
    public IEnumerator DoAPI_LOAD_ARENA_CHAMPION(SceneObject? vWaitUI, Callback? vResponse) =>
        LoadForStatue(STEP.API_LOAD_ARENA_CHAMPION, vWaitUI, vResponse, m_strGameDB);

    /// <summary>Loads the champion's class and gear. The callback only runs if this succeeds.</summary>
    public IEnumerator DoAPI_LOAD_ARENA_CHAMPION_INFO(
        string strGameDB,
        long lCharNo,
        SceneObject? vWaitUI,
        Callback? vResponse
    ) => LoadForStatue(STEP.API_LOAD_ARENA_CHAMPION_INFO, vWaitUI, vResponse, strGameDB, lCharNo);

    public virtual void OnAPI_LOAD_ARENA_CHAMPION(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .MustSucceed()
            .Apply(vReply =>
            {
                var vRow = vReply.Rows("table0").FirstOrDefault();
                if (vRow != null)
                    Statue?.ParseHeader(vRow);
            });

    public virtual void OnAPI_LOAD_ARENA_CHAMPION_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).MustSucceed().SuppressErrors().Apply(vReply => Statue?.ParseRemain(vReply));

    /// <summary>Loads a list of the hall of honour.</summary>
    /// <param name="vResponse">Gets the entry of the player's hero, and all entries.</param>
    public IEnumerator DoAPI_LOAD_HALL_OF_HONOR(
        KQ_HallOfHonorCategoryType eTYPE,
        [CallbackArguments(typeof(KQ_HallOfHonorData), typeof(KQ_HallOfHonorData[]))] Callback? vResponse
    ) =>
        APIUpdate(
            STEP.API_LOAD_HALL_OF_HONOR,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            (byte)eTYPE,
            vResponse
        );

    /// <summary>Loads the profile of a hero in the hall of honour.</summary>
    /// <param name="vResponse">
    /// Gets gear, skills, costumes, ancient forces, guild name, guild symbol and gear set.
    /// </param>
    public IEnumerator DoAPI_HALL_OF_HONOR_DETAILINFO(
        string strGameDB,
        long lCharNo,
        [CallbackArguments(
            typeof(KQ_GearItem[]),
            typeof(KQ_CharSkillBase[]),
            typeof(KQ_CostumeItem[]),
            typeof(KQ_AncientForce[]),
            typeof(string),
            typeof(int),
            typeof(KQ_GearSetType)
        )]
            Callback? vResponse
    ) => APIUpdate(STEP.API_HALL_OF_HONOR_DETAILINFO, onFinish: null, strGameDB, lCharNo, vResponse);

    public void OnAPI_LOAD_HALL_OF_HONOR(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        KQ_HallOfHonorCategoryType eTYPE,
        Callback? vResponse
    ) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                bool bIsComplete = vReply["table0"] != null && vReply["table1"] != null;
                EndHallStep(bIsComplete);
                if (!bIsComplete)
                    return;

                var vOwnEntry = new KQ_HallOfHonorData();
                vOwnEntry.JsonToMyData(vReply["table0"]![0], eTYPE);

                var vEntries = new List<KQ_HallOfHonorData>();
                foreach (var vRow in vReply.Rows("table1"))
                {
                    var vEntry = new KQ_HallOfHonorData();
                    vEntry.FromJSON(vRow, eTYPE);
                    vEntries.Add(vEntry);
                }

                RunWithValues(vResponse, [vOwnEntry, vEntries.ToArray()]);
            });

    public void OnAPI_HALL_OF_HONOR_DETAILINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        Reply(vRESULT, bERROR)
            .OnError(-1, "text_key_friend_no_hero")
            .Apply(vReply =>
            {
                var vHead = vReply["table0"]?[0];
                bool bHasHero = vHead != null && vHead.Count > 0;
                bool bIsComplete = bHasHero && vReply["table1"] != null && vReply.Rows("table2").Count > 0;
                EndHallStep(bIsComplete);
                if (!bIsComplete)
                    return;

                RunWithValues(
                    vResponse,
                    [
                        vReply.Rows("table1").Select(ReadHonouredGear).ToArray(),
                        ReadFriendSkills(vReply),
                        ReadFriendCostumes(vReply),
                        ReadFriendSets(vReply),
                        KQ_JSONCtrl.Get(vHead, "Guild Name", ""),
                        KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", KQ_GuildListBase.NoSymbol),
                        (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vHead, "Gear Set"),
                    ]
                );
            });

    /// <summary>
    /// Reads an item of a hero in the hall of honour. It is shown without reinforcement and transcendence.
    /// </summary>
    private static KQ_GearItem? ReadHonouredGear(JsonNode vRow)
    {
        var vItem = ReadFriendGear(vRow);
        if (vItem == null)
            return null;

        vItem.a_iReinforce = 0;
        vItem.a_iTranscendence = 0;
        vItem.UpdateSTATs();
        return vItem;
    }

    /// <summary>
    /// Ends a request of the hall of honour. It changes nothing on the account, so no other request has to follow.
    /// </summary>
    private void EndHallStep(bool bComplete)
    {
        m_bAPIResultFail = !bComplete;
        m_eSTEP = STEP.Completed;
    }

    private IEnumerator LoadForStatue(STEP eSTEP, SceneObject? vWaitUI, Callback? onLoaded, params object?[] vValues)
    {
        yield return LoadStepFromAPI(eSTEP, vWaitUI, vValues);
        if (!m_bAPIResultFail)
            ExecDelegate(onLoaded);
    }
}
