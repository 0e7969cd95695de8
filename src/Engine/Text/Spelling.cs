using System.Collections.Frozen;
using System.Text;

namespace Orvane.Engine;

/// <summary>
/// A letter can be written whole or in its parts: a Hangul syllable as two or three letters, an é as an e and a mark. Some systems store
/// and copy all text in parts. Both look the same, so whatever a player writes is kept whole. The runtime does not see to that, since it
/// runs without cultures.
/// </summary>
public static class Spelling
{
    private const char FirstSyllable = '\uAC00', FirstInitial = '\u1100', FirstVowel = '\u1161', NoFinal = '\u11A7';
    private const int Initials = 19, Vowels = 21, Finals = 28;

    // For each mark letters without it, each followed by the one that has it.
    private static readonly FrozenDictionary<char, string> Marked = new Dictionary<char, string>
    {
        ['\u0300'] = "AÀEÈIÌOÒUÙaàeèiìoòuùЕЀИЍеѐиѝ",
        ['\u0301'] = "AÁEÉIÍOÓUÚYÝaáeéiíoóuúyýCĆcćLĹlĺNŃnńRŔrŕSŚsśZŹzźΑΆΕΈΗΉΙΊΟΌΥΎΩΏαάεέηήιίοόυύωώГЃКЌгѓкќ",
        ['\u0302'] = "AÂEÊIÎOÔUÛaâeêiîoôuûCĈcĉGĜgĝHĤhĥJĴjĵSŜsŝWŴwŵYŶyŷ",
        ['\u0303'] = "AÃNÑOÕaãnñoõIĨiĩUŨuũ",
        ['\u0304'] = "AĀaāEĒeēIĪiīOŌoōUŪuū",
        ['\u0306'] = "AĂaăEĔeĕGĞgğIĬiĭOŎoŏUŬuŭУЎИЙийуў",
        ['\u0307'] = "CĊcċEĖeėGĠgġIİZŻzż",
        ['\u0308'] = "AÄEËIÏOÖUÜaäeëiïoöuüyÿYŸΙΪΥΫιϊυϋЕЁІЇеёії",
        ['\u030A'] = "AÅaåUŮuů",
        ['\u030B'] = "OŐoőUŰuű",
        ['\u030C'] = "CČcčDĎdďEĚeěLĽlľNŇnňRŘrřSŠsšTŤtťZŽzž",
        ['\u0327'] = "CÇcçGĢgģKĶkķLĻlļNŅnņRŖrŗSŞsşTŢtţ",
        ['\u0328'] = "AĄaąEĘeęIĮiįUŲuų",
    }.ToFrozenDictionary();

    public static string Compose(string text)
    {
        var whole = new StringBuilder(text.Length);
        foreach (char letter in text)
        {
            if (whole.Length > 0 && Join(whole[^1], letter) is { } joined)
                whole[^1] = joined;
            else
                whole.Append(letter);
        }

        return whole.ToString();
    }

    /// <summary>The other way to write it, by which what was stored so can be found.</summary>
    public static string Decompose(string text) => string.Concat(text.Select(PartsOf));

    private static char? Join(char last, char next)
    {
        var (initial, vowel, syllable, final) = (last - FirstInitial, next - FirstVowel, last - FirstSyllable, next - NoFinal);
        if (initial is >= 0 and < Initials && vowel is >= 0 and < Vowels)
            return (char)(FirstSyllable + (initial * Vowels + vowel) * Finals);
        if (syllable is >= 0 and < Initials * Vowels * Finals && syllable % Finals == 0 && final is > 0 and < Finals)
            return (char)(last + final);

        // The letters without the mark stand at even places.
        string pairs = Marked.GetValueOrDefault(next, "");
        for (int i = 0; i < pairs.Length; i += 2)
        {
            if (pairs[i] == last)
                return pairs[i + 1];
        }

        return null;
    }

    private static string PartsOf(char letter)
    {
        int syllable = letter - FirstSyllable;
        if (syllable is < 0 or >= Initials * Vowels * Finals)
            return letter.ToString();
        var (opening, final) = (syllable / Finals, syllable % Finals);
        string open = $"{(char)(FirstInitial + opening / Vowels)}{(char)(FirstVowel + opening % Vowels)}";
        return final == 0 ? open : open + (char)(NoFinal + final);
    }
}
