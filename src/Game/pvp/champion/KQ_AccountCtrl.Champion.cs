namespace Orvane.Game;

// The loads of the statue and of the hall of honour.
public partial class KQ_AccountCtrl
{
    private static KQ_ChampionSculptureCtrl? Statue => (CurrentScreen as KQ_SquareUI)?.a_vChampionCTRL.OrNull();

    public IEnumerator DoAPI_LOAD_ARENA_CHAMPION(SceneObject? vWaitUI, Callback? vResponse) =>
        LoadForStatue(STEP.API_LOAD_ARENA_CHAMPION, vWaitUI, vResponse, m_strGameDB);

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
                if (vReply.Rows("table0") is [var vRow, ..])
                    Statue?.ParseHeader(vRow);
            });

    public virtual void OnAPI_LOAD_ARENA_CHAMPION_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).MustSucceed().RefuseSilently().Apply(vReply => Statue?.ParseRemain(vReply));

    /// <param name="vResponse">Gets the own entry and the list.</param>
    public IEnumerator DoAPI_LOAD_HALL_OF_HONOR(
        KQ_HallOfHonorCategoryType eTYPE,
        [CallbackArguments(typeof(KQ_HallOfHonorData), typeof(KQ_HallOfHonorData[]))] Callback? vResponse
    ) =>
        APIUpdate(
            STEP.API_LOAD_HALL_OF_HONOR,
            null,
            m_strGameDB,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            (byte)eTYPE,
            vResponse
        );

    /// <param name="vResponse">Gets gear, skills, costumes, ancient sets, guild name, guild symbol and gear
    /// set.</param>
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
    ) => APIUpdate(STEP.API_HALL_OF_HONOR_DETAILINFO, null, strGameDB, lCharNo, vResponse);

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
                if (!EndHallStep(vReply["table0"] != null && vReply["table1"] != null))
                    return;

                var vOwn = new KQ_HallOfHonorData();
                vOwn.JsonToMyData(vReply["table0"]![0], eTYPE);
                var vEntries = vReply
                    .Rows("table1")
                    .Select(vRow =>
                    {
                        var vEntry = new KQ_HallOfHonorData();
                        vEntry.FromJSON(vRow, eTYPE);
                        return vEntry;
                    });
                RunWithValues(vResponse, [vOwn, vEntries.ToArray()]);
            });

    public void OnAPI_HALL_OF_HONOR_DETAILINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        Reply(vRESULT, bERROR)
            .Refuse(-1, "text_key_friend_no_hero")
            .Apply(vReply =>
            {
                var vHead = vReply["table0"]?[0];
                if (
                    !EndHallStep(vHead is { Count: > 0 } && vReply["table1"] != null && vReply.Rows("table2").Count > 0)
                )
                {
                    return;
                }

                RunWithValues(
                    vResponse,
                    [
                        vReply.Rows("table1").Select(ReadHonouredGear).ToArray(),
                        .. ReadFriendTables(vReply),
                        KQ_JSONCtrl.Get(vHead, "Guild Name", ""),
                        KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", -1),
                        (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vHead, "Gear Set"),
                    ]
                );
            });

    /// <summary>The hall shows gear without reinforcement and transcendence.</summary>
    private static KQ_GearItem? ReadHonouredGear(JsonNode vRow)
    {
        if (ReadFriendGear(vRow) is not { } vItem)
            return null;

        (vItem.a_iReinforce, vItem.a_iTranscendence) = (0, 0);
        vItem.UpdateSTATs();
        return vItem;
    }

    /// <summary>These updates only read, so nothing follows them.</summary>
    private bool EndHallStep(bool bComplete)
    {
        (m_bAPIResultFail, m_eSTEP) = (!bComplete, STEP.Completed);
        return bComplete;
    }

    private IEnumerator LoadForStatue(STEP eSTEP, SceneObject? vWaitUI, Callback? onLoaded, params object?[] vValues)
    {
        yield return LoadStepFromAPI(eSTEP, vWaitUI, vValues);
        if (!m_bAPIResultFail)
            ExecDelegate(onLoaded);
    }
}
