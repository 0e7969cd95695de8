using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>The formation: the player and up to four guild mates, whose copies fight beside him.</summary>
public class KQ_GuildTerritoryMemberMgrCtrl : KQ_Component
{
    [Needed]
    public KQ_GuildMemberItemCtrl m_vMySlot = null!;

    [Needed]
    public KQ_GuildMemberItemCtrl[] m_vMemberSlot = [];

    /// <summary>Lets the keyboard focus start at the first free place.</summary>
    [Needed]
    public FocusStart m_vFreePlaces = null!;

    [Needed]
    public PriceButton m_vStartButton = null!;

    [Needed]
    public Sprite m_vPicture = null!;

    [Needed]
    public Label m_vAreaName = null!,
        m_vAreaLevel = null!,
        m_vWavePoints = null!;

    /// <summary>The heroes that the fill by rating has loaded, in the order of the members.</summary>
    private readonly List<KQ_TerritoryAlong> m_vGuildMemberDetailInfo = [];

    private readonly KQ_TerritoryAlong?[] m_vSeated = new KQ_TerritoryAlong?[4];
    private long m_lShownKeys;

    public KQ_GuildMemberItemCtrl a_vMySlot => m_vMySlot;

    public KQ_GuildMemberItemCtrl[] a_vMemberSlot => m_vMemberSlot;

    /// <summary>The guild mates who have no place yet.</summary>
    public IEnumerable<KQ_GuildMember> Candidates =>
        Account.a_vGuildMembers.Where(vMember => IsFree(vMember.a_lMemberID));

    private static List<KQ_TerritoryAlong> Party => KQ_TerritoryConfig.Held.a_vTerritoryMemberList;

    private static KQ_GuildTerritoryAreaItemCtrl? Area =>
        (KQ_GuildUI.Current?.a_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildBattleInnerFrame)?.a_vCurrSelectedArea;

    private static IEnumerable<KQ_ShopData> Prices =>
        (KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.territory) ?? []).Select(vEntry =>
            vEntry.a_vShopData
        );

    private int FreeSlot => Array.IndexOf(m_vSeated, null);

    public static KQ_CharacterDB? GetCharacterDB(KQ_TerritoryAlong? vAlong) =>
        vAlong == null || KQ_ClassData.GetClassData(vAlong.a_eClassType) == null
            ? null
            : KQ_CharacterDB.CreateDB(
                vAlong.a_vGEARs,
                vAlong.a_vSKILLs,
                vAlong.a_vCOSTUMEs,
                vAlong.a_vANCIENTs,
                vAlong.a_lExp,
                (byte)vAlong.a_eClassType,
                vAlong.a_eGearSet
            );

    public static bool GetUseOdin() =>
        Account.GetResources(KQ_ResourceType.Territory_key)
        < Prices.FirstOrDefault(vPrice => vPrice.a_ePriceType == KQ_ShopPriceType.terrikey)?.a_iPriceValue;

    public void Activate()
    {
        Owner.SetActive(true);
        ResetTerritoryMember();
        if (Account.a_vMyGuildMember is { } vOwn && Account.GetCharacterDB() is { } vHero)
            m_vMySlot.ResetITEM(vOwn, vHero);
        m_vMySlot.Owner.SetActive(Account.a_vMyGuildMember != null);
        m_vMySlot.m_vTerritorySlotActive.ShowOnly(-1);
        ResetPriceType();
        if (Area?.a_vDATA is not { } vLand || TerritoryCard.StageOf(vLand) is not { } vStage)
            return;

        m_vPicture.SpriteName = vStage.a_strStageImageNameKey;
        ResetFormatKEY(m_vAreaName, vLand.a_strMapNameKEY);
        ResetFormatKEY(m_vAreaLevel, "text_key_territory_level", vStage.a_iCoreLevel);
        ResetFormatKEY(
            m_vWavePoints,
            "text_key_territory_wave_points",
            KQ_GuildChartDataMgr.WarValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint)
        );
    }

    /// <summary>The remembered party moves up into the first places, without those who have left the guild.</summary>
    public void ResetTerritoryMember()
    {
        Array.Clear(m_vSeated);
        foreach (var (iSlot, vRow) in m_vMemberSlot.Index())
        {
            vRow.a_iTerritorySlotIndex = iSlot;
            vRow.OnActiveSlot(false);
        }

        Party.RemoveAll(HasLeft);
        foreach (var (iSlot, vAlong) in Party.Take(m_vSeated.Length).Index())
            SetSlot(iSlot, vAlong);
    }

    public void ResetPriceType()
    {
        var bOdin = GetUseOdin();
        var eCurrency = bOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.terrikey;
        if (Prices.LastOrDefault(vOne => vOne.a_ePriceType == eCurrency) is not { } vPrice)
            return;

        m_vStartButton.m_eResource = bOdin ? KQ_ResourceType.odin : KQ_ResourceType.Territory_key;
        m_vStartButton.Show(vPrice.a_iPriceValue);
        m_vStartButton.m_vPrice.Text = $"X{vPrice.a_iPriceValue}";
    }

    public void OnClose(KQ_GameObjCtrl? vCtrl) => vCtrl.OrNull()?.Disable();

    public void OnSelectGuildMember(KQ_GuildMember vMember, int iSlotIndex) => Lock(Load(vMember, vAlong =>
            {
                if (Seat(iSlotIndex, vAlong))
                    KQ_GuildUI.Current?.m_vGuildTerritoryInviteCTRL.Owner.SetActive(false);
            }));

    /// <summary>Fills the free places by experience.</summary>
    public void OnClickAutoFormation()
    {
        if (HasMates())
            Start(FillAndGoOn(Fill()));

        IEnumerator Fill()
        {
            var bSeated = true;
            while (bSeated && FreeSlot >= 0 && Candidates.MaxBy(vMember => vMember.a_lExp) is { } vNext)
            {
                bSeated = false;
                yield return Load(vNext, OnAutoFormation);
            }

            void OnAutoFormation(KQ_TerritoryAlong vAlong) => bSeated = Seat(FreeSlot, vAlong);
        }
    }

    /// <summary>Fills the free places by rating, for which every mate's hero has to be loaded once.</summary>
    public void OnClickAuto()
    {
        if (HasMates())
            Start(FillAndGoOn(Fill()));

        IEnumerator Fill()
        {
            var vMates = Account.a_vGuildMembers.FindAll(vOne =>
                vOne.a_lMemberID != Account.a_lSerialNO && vOne.a_eClassID != KQ_ClassType.none
            );
            yield return SetGuildMemberDetailInfo(vMates);
            if (m_vGuildMemberDetailInfo.Count < vMates.Count)
                yield break;

            var vBestFirst =
                from vAlong in m_vGuildMemberDetailInfo
                let vHero = GetCharacterDB(vAlong)
                where vHero != null
                let vRating = vHero.a_vAverageRating
                orderby (vRating?.a_iRatingCode, vRating?.a_iRatingLevel, vRating?.a_lTotalEXP) descending
                select vAlong;
            foreach (var vAlong in vBestFirst)
                Seat(FreeSlot, vAlong);
        }
    }

    /// <summary>False, and the place as it was, for one who has no hero.</summary>
    public bool SetSlot(int iSlotIndex, KQ_TerritoryAlong? vAlong)
    {
        if (GetCharacterDB(vAlong) is not { } vHero)
            return false;

        m_vSeated[iSlotIndex] = vAlong;
        m_vMemberSlot[iSlotIndex].ResetITEM(vAlong!.a_vGuildMember, vHero);
        OfferPlaces();
        return true;
    }

    public void AddTerritoryMember(KQ_TerritoryAlong? vAlong)
    {
        if (
            vAlong != null
            && !Party.Exists(vOne =>
                vOne.a_eClassType == vAlong.a_eClassType
                && vOne.a_vGuildMember.a_lMemberID == vAlong.a_vGuildMember.a_lMemberID
            )
        )
        {
            Party.Add(vAlong);
        }
    }

    public void ClearSelectBotData(int iSlotIndex) =>
        Party.RemoveAll(vAlong => vAlong.a_vGuildMember.a_lMemberID == MemberIn(iSlotIndex));

    public void ClearBot(int iSlotIndex)
    {
        m_vSeated[iSlotIndex] = null;
        OfferPlaces();
    }

    public void OnClickStart()
    {
        if (Area is not { } vArea)
            return;

        // One who has left while this was open would have the battle refused.
        if (Party.Exists(HasLeft))
            ResetTerritoryMember();
        Lock(
            Account.DoAPI_GUILD_TERRITORY_JOIN(
                vArea.a_vStageCTRL.a_iStageID,
                GetUseOdin(),
                MemberIn(0),
                MemberIn(1),
                MemberIn(2),
                MemberIn(3),
                0,
                CreateEventDelegate(this, nameof(OnTerritoryStart))
            )
        );
    }

    public void OnTerritoryStart()
    {
        if (
            Area is not { a_vDATA: { } vLand } vArea
            || Account.GetCharacterDB()?.GetStageDB(vLand.a_iTerritoryStageID) is not { } vRecord
        )
        {
            return;
        }

        Account.a_btSelectedTerritoryID = (byte)vLand.a_iID;
        CreateBots(vRecord);
        vArea.a_vStageCTRL.LoadStage(vLand.a_iTerritoryStageID);
    }

    public void CreateBots(KQ_StageDB vRecord)
    {
        KQ_ResMGR.a_inst.ClearBOTs();
        foreach (var (vAlong, vPlace) in m_vSeated.Zip(vRecord.a_vStageData?.a_vStageBotData ?? []))
        {
            if (vAlong is { a_vGuildMember.a_eClassID: not KQ_ClassType.none })
            {
                KQ_ResMGR.a_inst.AddBOT(
                    vAlong.a_vGEARs,
                    vAlong.a_vSKILLs,
                    vAlong.a_vCOSTUMEs,
                    vAlong.a_vANCIENTs,
                    vAlong.a_lExp,
                    vAlong.a_eGearSet,
                    vAlong.a_eClassType,
                    vAlong.a_vGuildMember.a_strMemberName,
                    vPlace.a_vPosition,
                    vPlace.a_vRotation,
                    vPlace.a_eRelation,
                    vPlace.a_fRange,
                    Account.a_vGuild?.a_strGuildName ?? "",
                    Account.a_vGuild?.a_iSymbolID ?? -1
                );
            }
        }
    }

    // A key may be recharged while the player is choosing.
    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_lShownKeys != (m_lShownKeys = Account.GetResources(KQ_ResourceType.Territory_key)))
            ResetPriceType();
    }

    /// <summary>If nobody is left to come along, the keyboard focus passes by the free places.</summary>
    private void OfferPlaces() => m_vFreePlaces.Enabled = Candidates.Any();

    private static bool HasLeft(KQ_TerritoryAlong vAlong) =>
        Account.a_vGuildMembers.Count > 0 && Account.GetGuildMember(vAlong.a_vGuildMember.a_lMemberID) == null;

    private static Coroutine? Lock(IEnumerator vWork) => KQ_UIBase.a_vCurrentUI.OrNull()?.StartWithInputLocked(vWork);

    private static IEnumerator Load(KQ_GuildMember vMember, Action<KQ_TerritoryAlong> onTake) =>
        Account.DoAPI_GUILD_LOAD_USERINFO(
            vMember.a_btGameDB,
            vMember.a_lMemberID,
            new Callback(new Wanted(vMember, onTake), nameof(Wanted.OnUserDetailInfo))
        );

    /// <summary>With nobody left to choose, the frame goes on to the start, as soon as that can be pressed.</summary>
    private IEnumerator FillAndGoOn(IEnumerator vFill)
    {
        yield return Lock(vFill);
        if (FreeSlot < 0 || !m_vFreePlaces.Enabled)
            FocusOrder.MoveFocusTo(m_vStartButton.m_vButton.Owner);
    }

    /// <summary>Whoever is alone in his guild is told so.</summary>
    private bool HasMates()
    {
        if (FreeSlot < 0 || Candidates.Any())
            return true;
        Toast("text_key_territory_no_mates");
        return false;
    }

    /// <summary>
    /// Loads those of these members who are not known yet, and stops at the first who can't be loaded.
    /// </summary>
    private IEnumerator SetGuildMemberDetailInfo(List<KQ_GuildMember> vMembers)
    {
        var dicKnown = m_vGuildMemberDetailInfo.ToDictionary(vAlong => vAlong.a_vGuildMember.a_lMemberID);
        m_vGuildMemberDetailInfo.Clear();
        foreach (var (iPlace, vMember) in vMembers.Index())
        {
            if (dicKnown.TryGetValue(vMember.a_lMemberID, out var vKnown))
                m_vGuildMemberDetailInfo.Add(vKnown);
            else
                yield return Load(vMember, OnAutoDetailInfo);
            if (m_vGuildMemberDetailInfo.Count <= iPlace)
                yield break;
        }
    }

    private void OnAutoDetailInfo(KQ_TerritoryAlong vAlong) => m_vGuildMemberDetailInfo.Add(vAlong);

    private long MemberIn(int iSlotIndex) => m_vSeated.ElementAtOrDefault(iSlotIndex)?.a_vGuildMember.a_lMemberID ?? 0;

    private bool IsFree(long lMemberID) =>
        lMemberID != Account.a_lSerialNO
        && !Array.Exists(m_vSeated, vAlong => vAlong?.a_vGuildMember.a_lMemberID == lMemberID);

    private bool Seat(int iSlotIndex, KQ_TerritoryAlong vAlong)
    {
        if (
            iSlotIndex < 0
            || m_vSeated[iSlotIndex] != null
            || !IsFree(vAlong.a_vGuildMember.a_lMemberID)
            || !SetSlot(iSlotIndex, vAlong)
        )
        {
            return false;
        }

        AddTerritoryMember(vAlong);
        return true;
    }

    private sealed record Wanted(KQ_GuildMember Member, Action<KQ_TerritoryAlong> Take)
    {
        public void OnUserDetailInfo(
            long lEXP,
            KQ_ClassType eClass,
            KQ_GearItem?[] vGEARs,
            KQ_CharSkillBase[] vSKILLs,
            KQ_CostumeItem?[]? vCOSTUMEs,
            KQ_AncientForce[]? vANCIENTs,
            KQ_GearSetType eGearSet
        ) => Take(new(lEXP, eGearSet, eClass, vGEARs, vSKILLs, vCOSTUMEs, vANCIENTs, Member));
    }
}

/// <summary>Lists the guild mates who can take a free place of the formation.</summary>
public class KQ_GuildTerritoryInviteMgrCtrl : KQ_SimpleComp
{
    [Needed]
    public GuildList m_vList = null!;

    public void ResetCTRL(KQ_GuildMemberItemCtrl vSlot, int iSlotIndex)
    {
        var vFormation = KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl;
        m_vList.Show(
            KQ_GuildManagementInnerFrame.m_strGuildListItem,
            vFormation?.Candidates,
            (KQ_GuildMemberItemCtrl vRow, KQ_GuildMember vMember) =>
            {
                var onTap = CreateEventDelegate(
                    vFormation,
                    nameof(vFormation.OnSelectGuildMember),
                    vMember,
                    iSlotIndex
                );
                vRow.ResetITEM(vMember, Account.a_vGuild, onTap);
                vRow.m_vSucceedOwnerBtn.SetActive(false);
            }
        );
    }
}
