namespace Orvane.Game;

/// <summary>One place in the list of where to get a resource: its name, the keys that the player has for it, and the way there.</summary>
public class KQ_LinkResourceItemCtrl : KQ_SimpleComp
{
    private const long ShortenedFrom = 1_000_000;

    [TextKey] private const string MoveKey = "text_key_move";
    [TextKey] private const string OpensAtKey = "text_key_ui_contents_move_plunder_time";
    [TextKey] private const string AmountKey = "text_key_ui_format_val_per_val";
    [TextKey] private const string ThousandsKey = "text_key_ui_million_K";

    /// <summary>In the order of <see cref="KQ_Label"/>. The maximum and the count start hidden.</summary>
    public Label?[]? m_vLabel;

    /// <summary>In the order of <see cref="KQ_Sprite"/>. The key's icon starts hidden.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>The picture of each kind of stage. The layout's own stays for the shop.</summary>
    [AssetName(typeof(Drawing))] public string[] m_vStagePictures = [];

    private KQ_LinkResourceData? m_vData;

    public enum KQ_Label
    {
        title,
        max,
        count_resource,
        button,
    }

    public enum KQ_Sprite
    {
        icon_resource,
        place,
    }

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public Sprite? GetSprite(KQ_Sprite eSprite) => m_vSprite.At((int)eSprite);

    public void ResetItem(KQ_LinkResourceData? vData)
    {
        if (vData == null)
            return;

        m_vData = vData;
        ResetFormatKEY(GetLabel(KQ_Label.button), MoveKey);
        if (vData.a_iShopTabType >= 0)
        {
            ResetFormatKEY(GetLabel(KQ_Label.title), KQ_LinkResourceData.m_strShopKEY);
            return;
        }

        ResetFormatKEY(GetLabel(KQ_Label.title), KQ_StageData.GetTitleKey(vData.a_eStageType));
        GetSprite(KQ_Sprite.place).OrNone()?.SpriteName = m_vStagePictures.ElementAtOrDefault(vData.a_iStageType);
        ResetLabel(vData.a_eStageType);
    }

    public void ResetLabel(KQ_StageType eType)
    {
        if (KeyOf(eType) is { } eKey)
            SetContentsKey(eKey);
        else if (KQ_LinkResourceData.ClosedUntil(eType) is { } eSchedule)
            ResetFormatKEY(GetLabel(KQ_Label.button), OpensAtKey, KQ_LinkResourceData.GetEventStageTime(eSchedule));
    }

    public void SetContentsKey(KQ_ResourceType eType)
    {
        if (KQ_ResourceData.GetData(eType) is not { } vRow)
            return;

        if (GetSprite(KQ_Sprite.icon_resource).OrNone() is { } vIcon)
        {
            vIcon.Owner.SetActive(true);
            vIcon.SpriteName = vRow.a_strIconKey;
        }

        var lAmount = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetResources(eType);
        var bShort = lAmount >= ShortenedFrom;
        var vCount = GetLabel(KQ_Label.count_resource);
        vCount.OrNone()?.Owner.SetActive(true);
        ResetFormatKEY(vCount, bShort ? ThousandsKey : AmountKey, bShort ? lAmount / 1000 : lAmount, vRow.a_iCountMAX);
        GetLabel(KQ_Label.max).OrNone()?.Owner.SetActive(lAmount >= vRow.a_iCountMAX);
    }

    public void OnButtonMove() => m_vData?.ExecByMessageBox(CreateEventDelegate(this, nameof(OnExec)));

    public void OnExec() => m_vData?.Exec();

    private static KQ_ResourceType? KeyOf(KQ_StageType eType) => eType switch
    {
        KQ_StageType.mission => KQ_ResourceType.adv_point,
        KQ_StageType.daily => KQ_ResourceType.daily_key,
        KQ_StageType.kaya => KQ_ResourceType.kaya_key,
        KQ_StageType.raid => KQ_ResourceType.raid_key,
        KQ_StageType.arena => KQ_ResourceType.arena_key,
        KQ_StageType.territory => KQ_ResourceType.Territory_key,
        _ => null,
    };
}
