namespace Orvane.Content;

/// <summary>
/// Finds key symbols without a <see cref="Keycap"/>. They would show the same key to all players, although some players
/// have chosen other keys or use a gamepad.
/// </summary>
internal static class KeycapCheck
{
    /// <summary>Returns a message for each key symbol of a layout that always shows the same key.</summary>
    public static IEnumerable<string> FindMistakes(SceneObject layout) =>
        from sprite in layout.FindAll<Sprite>(alsoInactive: true)
        where sprite.SpriteName == "keycap" && !sprite.Owner.Get<Keycap>().Exists()
        select $"\"{sprite.Owner.Name}\" shows the same key to all players: use a <keycap> instead";
}
