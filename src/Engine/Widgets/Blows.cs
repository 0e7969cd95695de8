namespace Orvane.Engine;

/// <summary>Keeps the keys that strike in a fight from answering what comes up over it.</summary>
internal sealed class Blows
{
    public Blows() => Scenes.Emptied += () => IsFight = StrikesEnter = false;

    /// <summary>Whether the player strikes in this scene.</summary>
    public bool IsFight { get; set; }

    /// <summary>Tells which key to press instead of the blow.</summary>
    public string? Advice { get; set; }

    /// <summary>He has struck Enter there too, though it does nothing.</summary>
    public bool StrikesEnter { get; private set; }

    /// <summary>What has last been struck in vain, since it answers to another key.</summary>
    public (SceneObject? Target, float At) Unheard { get; private set; }

    /// <summary>Whether it has keys of its own, since those that press everything else are blows.</summary>
    public bool AreKeptFrom(SceneObject? target) => IsFight && (Proposal.IsUnasked(target) || Proposal.Costs(target));

    /// <summary>Whether the key may be a blow, and not the answer.</summary>
    public bool AreKeptFrom(SceneObject? target, Key key) =>
        AreKeptFrom(target) && (Input.IsBlow(key) || key == Key.Enter && StrikesEnter && Proposal.Costs(target));

    public void NoteUnheard(SceneObject target) => Unheard = (target, Time.Watched);

    /// <summary>A key has been pressed that nothing on the screen took.</summary>
    public void Note(Key key)
    {
        StrikesEnter |= IsFight && key == Key.Enter;
        Ui.Current.Intent.NoteBlow(key);
    }
}
