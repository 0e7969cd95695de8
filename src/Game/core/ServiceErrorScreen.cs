namespace Orvane.Game;

/// <summary>Tells the player why the game can't start or go on, and waits for the word to try again.</summary>
public sealed class ServiceErrorScreen : Component
{
    public const string SceneName = "ui_scene_start_trouble";

    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/BuiltIn/trouble";

    /// <summary>Hidden while the next attempt runs.</summary>
    public SceneObject? m_vBoard;

    /// <summary>Shown meanwhile.</summary>
    public SceneObject? m_vWaiting;

    /// <summary>What happened and what the player can do.</summary>
    public Label? m_vAdvice;

    /// <summary>The technical reason, for whoever is asked to help.</summary>
    public Label? m_vDetail;

    /// <summary>Tries again as things are.</summary>
    public SceneObject? m_vRetry;

    /// <summary>Takes the place of Retry when only another file can help.</summary>
    public SceneObject? m_vRemedy;
    public LocalizedLabel? m_vRemedyCaption;

    public bool IsAnswered { get; private set; }

    /// <param name="remedyKey">Names what is done before the next attempt; none to try again as things are.</param>
    public void Show(string advice, string detail, string? remedyKey = null)
    {
        m_vAdvice.OrNull()?.Text = advice;
        m_vDetail.OrNull()?.Text = detail;
        m_vRemedyCaption.OrNull()?.Key = remedyKey;
        m_vRetry.OrNull()?.SetActive(remedyKey == null);
        m_vRemedy.OrNull()?.SetActive(remedyKey != null);
        Wait(false);
    }

    public void GoOn() => Wait(true);

    public void Quit() => Client.Current.RequestQuit();

    private void Wait(bool bWaits)
    {
        IsAnswered = bWaits;
        m_vBoard.OrNull()?.SetActive(!bWaits);
        m_vWaiting.OrNull()?.SetActive(bWaits);
    }
}
