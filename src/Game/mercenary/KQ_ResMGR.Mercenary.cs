namespace Orvane.Game;

// The totals of the current mercenary run, and the titles that are remembered for each character slot.
public partial class KQ_ResMGR
{
    public KQ_MercenaryType a_eMercenaryType { get; set; }

    /// <summary>The kind shown in the registration menu.</summary>
    public KQ_MercenaryType a_eMercenaryInfoType { get; set; }

    /// <summary>Whether the ranking answer has set this character's title.</summary>
    public bool a_bTitleSET { get; set; }

    /// <summary>Rises with each of those answers.</summary>
    public int a_iRankNotices { get; internal set; }

    /// <summary>The network id of the player whose mercenary this client plays.</summary>
    public long a_lMercenaryHost { get; set; }

    public bool a_bSubjugateMercenaryReward { get; set; }

    /// <summary>Whether the training minigame was played and has yet to be saved.</summary>
    public bool a_bMainGame
    {
        get;
        set
        {
            // Another hero may be chosen before that succeeds.
            if (value && !field)
                a_btTrainee = Account.a_btSlotIndex;
            field = value;
        }
    }

    /// <summary>The slot of the hero who has played it.</summary>
    public byte a_btTrainee { get; private set; }

    public OrderedDictionary<KQ_ResourceType, int> a_dicMercenaryReward { get; } = [];

    public OrderedDictionary<KQ_StageType, int> a_dicMercenaryLOG { get; } = [];

    public long a_lMercenaryEXP { get; private set; }

    public int a_iMercenaryPoint { get; private set; }

    public void InitMercenaryDATA(KQ_MercenaryType eType)
    {
        a_dicMercenaryReward.Clear();
        a_dicMercenaryLOG.Clear();
        a_lMercenaryEXP = 0;
        a_iMercenaryPoint = 0;
        a_lMercenaryHost = 0;
        a_eMercenaryType = eType;
    }

    public void AddMercenaryReward(KQ_ResourceType eType, int iCount) =>
        a_dicMercenaryReward[eType] = a_dicMercenaryReward.GetValueOrDefault(eType) + iCount;

    public void AddMercenaryLOG(KQ_StageType eType, int iCount) =>
        a_dicMercenaryLOG[eType] = a_dicMercenaryLOG.GetValueOrDefault(eType) + iCount;

    public void AddMercenaryEXP(long lEXP) => a_lMercenaryEXP += lEXP;

    public void AddMercenaryPoint(int iPoint) => a_iMercenaryPoint += iPoint;

    public void SaveMercenaryTitle(byte btSlot, KQ_MercenaryKindType eKind, bool bWeek, KQ_MercenaryGradeType eGrade)
    {
        var vStored = (
            a_eTitleMercenaryType[btSlot],
            a_bTitleMercenaryWeek[btSlot],
            a_eTitleMercenaryGradeType[btSlot]
        );
        if (vStored != (eKind, bWeek, eGrade) && ReadConfig() is { } vFile)
        {
            a_eTitleMercenaryType[btSlot] = eKind;
            a_bTitleMercenaryWeek[btSlot] = bWeek;
            a_eTitleMercenaryGradeType[btSlot] = eGrade;
            WriteConfig(vFile, MercenaryTitleEntries(btSlot));
        }
    }

    public void SaveMiniGameCount(byte btSlot)
    {
        if (ReadConfig() is { } vFile)
        {
            a_iMiniGameClearCount[btSlot]++;
            WriteConfig(vFile, [MiniGameEntry(btSlot)]);
        }
    }
}
