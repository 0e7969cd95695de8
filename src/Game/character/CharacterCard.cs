namespace Orvane.Game;

/// <summary>One slot on the character screen: its class, how far its character has come, and the button that creates or plays it.</summary>
public class CharacterCard : KQ_SimpleComp
{
    /// <summary>The slot that the card stands for.</summary>
    public int m_iSlot;

    /// <summary>The name of the class.</summary>
    [Needed] public LocalizedLabel m_vName = null!;

    /// <summary>What the class is like.</summary>
    [Needed] public LocalizedLabel m_vDetail = null!;

    /// <summary>The level, or that there is no character yet.</summary>
    [Needed] public Label m_vLevel = null!;

    /// <summary>Attack, defence and health, in the order of <see cref="KQ_StatType"/>.</summary>
    [Needed] public Label[] m_vSTATs = [];

    /// <summary>The button of any card, then the button of the current slot's card; one of them is shown.</summary>
    [Needed] public SceneObject[] m_vButtons = [];

    /// <summary>The captions of the buttons.</summary>
    [Needed] public LocalizedLabel[] m_vCaptions = [];

    /// <summary>The hero who stands behind the card.</summary>
    public Animator? m_vFigure;

    public void Show(KQ_CharacterDB? vCharacter, bool bCurrent)
    {
        if (vCharacter?.a_vClassData is not { } vClass)
            return;

        var bCreated = vCharacter.a_lSerialNO > 0;
        ResetLocalizeKEY(m_vName, vClass.a_strNameKey);
        ResetLocalizeKEY(m_vDetail, vClass.a_strDetailInfoKey);
        ResetFormatKEY(m_vLevel, bCreated ? "text_key_ui_format_level" : "text_key_ui_character_empty", vCharacter.a_iLevel);
        for (var i = 0; i < m_vSTATs.Length; i++)
            ResetWealth(m_vSTATs[i], vCharacter.GetSTAT((KQ_StatType)i));

        foreach (var vCaption in m_vCaptions)
            ResetLocalizeKEY(vCaption, bCreated ? "text_key_ui_character_select" : "text_key_ui_character_create");

        m_vButtons.ShowOnly(bCurrent ? 1 : 0);
    }

    public void Cheer() => m_vFigure.OrNone()?.Play("ui_action");

    public void OnButton() => (KQ_UIBase.a_vCurrentUI as KQ_CharacterUI).OrNone()?.OnCard(m_iSlot);
}
