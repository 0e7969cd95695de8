using System.Diagnostics.CodeAnalysis;
using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Orvane.Engine;

/// <summary>
/// Checks which pages the game may open. These are web addresses and the game's own pages, such as
/// "Pages/en/status.html". The latter are files among the shipped content, so they also open while the service cannot
/// be reached.
/// </summary>
public static partial class PageAddress
{
    public const string OwnFolder = "Pages/";

    /// <summary>Returns true for an address that begins with http or https.</summary>
    public static bool IsWeb(string address, [NotNullWhen(true)] out Uri? page) =>
        Uri.TryCreate(address, UriKind.Absolute, out page)
        && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp);

    /// <summary>
    /// Returns the complete address of a page, or null if the game may not open it. Addresses also come from the
    /// service, and other kinds of addresses could start any program on the player's computer.
    /// </summary>
    public static Uri? Resolve(string address)
    {
        var ownPage = OwnPageForm().Match(address);
        if (!ownPage.Success)
            return IsWeb(address, out var webPage) ? webPage : null;

        string file = Path.GetFullPath(Path.Join(Device.Current.ShippedFolder, ownPage.Value));
        return File.Exists(file) ? new UriBuilder(Uri.UriSchemeFile, "") { Path = file }.Uri : null;
    }

    /// <summary>
    /// Returns the title of one of the game's own pages, or the address of any other. The address is returned without
    /// its query, which can contain the account's id.
    /// </summary>
    public static string NameOf(Uri page) =>
        page.IsFile
            ? TitleForm().Match(File.ReadAllText(page.LocalPath)).Value
            : page.Host + page.AbsolutePath.TrimEnd('/');

    /// <summary>
    /// Returns the text of one of the game's own pages for a label, with coloured headings and without the title.
    /// Returns null for any other page.
    /// </summary>
    public static string? TextOf(Uri page)
    {
        if (!page.IsFile)
            return null;

        var text = new StringBuilder();
        foreach (Match paragraph in ParagraphBelowTitleForm().Matches(File.ReadAllText(page.LocalPath)))
        {
            string words = ToPlainText(paragraph.Groups["content"].Value);
            string line = paragraph.Groups["element"].Value switch
            {
                "h2" => $"\n[FBE2A8]{words}[-]\n",
                "li" => $"•  {words}\n",
                _ => $"{words}\n",
            };
            text.Append(line);
        }

        return text.ToString().Trim('\n');
    }

    private static string ToPlainText(string html)
    {
        string withoutTags = TagForm().Replace(html, "");
        string onOneLine = SpaceForm().Replace(withoutTags, " ");
        return ColourTags.Escape(WebUtility.HtmlDecode(onOneLine));
    }

    [GeneratedRegex($@"^{OwnFolder}(\w+/)*\w+\.html(?=\?|\z)")]
    private static partial Regex OwnPageForm();

    [GeneratedRegex("(?<=<title>)[^<]*")]
    private static partial Regex TitleForm();

    [GeneratedRegex("<(?<element>h2|p|li)>(?<content>.*?)</\\k<element>>", RegexOptions.Singleline)]
    private static partial Regex ParagraphBelowTitleForm();

    [GeneratedRegex("<[^>]*>")]
    private static partial Regex TagForm();

    [GeneratedRegex(@"\s+")]
    private static partial Regex SpaceForm();
}
