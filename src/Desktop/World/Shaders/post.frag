in vec2 vUv;
out vec4 result;

uniform sampler2D picture;
uniform sampler2D narrowGlow;
uniform sampler2D wideGlow;

// look[0].xy: distance between two pixels that are read. look[0].z: brightness above which a pixel glows.
// look[1].xy: the part of the picture that is used. look[1].zw: its last pixel.
uniform vec4 look[2];

vec2 inPicture(vec2 offset) { return min(vUv * look[1].xy + offset, look[1].zw); }

vec3 glowing(float x, float y) {
    vec4 c = texture(picture, inPicture(vec2(x, y) * look[0].xy));
    return c.rgb * min(c.a + smoothstep(look[0].z, 1.0, min(c.r, min(c.g, c.b))) * 0.35, 1.0);
}

vec3 glowingRow(float y) { return glowing(-4.5, y) + glowing(-1.5, y) + glowing(1.5, y) + glowing(4.5, y); }

vec3 at(float x, float y) { return texture(picture, vUv + look[0].xy * vec2(x, y)).rgb; }

vec3 row(float y) {
    return at(0.0, y) * 0.227 + (at(1.385, y) + at(-1.385, y)) * 0.316 + (at(3.231, y) + at(-3.231, y)) * 0.0703;
}

void main() {
#if defined(GATHER)
    result = vec4((glowingRow(-4.5) + glowingRow(-1.5) + glowingRow(1.5) + glowingRow(4.5)) / 16.0, 1.0);
#elif defined(BLUR)
    // The alpha says how bright the picture stays here, because its corners get darker. This picture is small, so that is fast.
    float stays = 1.0 - smoothstep(0.35, 0.95, length((vUv - 0.5) * vec2(1.05, 1.15))) * 0.42;
    result = vec4(row(0.0) * 0.227 + (row(1.385) + row(-1.385)) * 0.316 + (row(3.231) + row(-3.231)) * 0.0703, stays);
#else
#ifdef EXACT
    vec3 seen = texelFetch(picture, ivec2(gl_FragCoord.xy), 0).rgb;
#else
    vec3 seen = texture(picture, inPicture(vec2(0.0))).rgb;
#endif
    vec4 wide = texture(wideGlow, vUv);
    vec3 shine = min(texture(narrowGlow, vUv).rgb * 0.7 + wide.rgb, 1.0) * wide.a;
    result = vec4(seen * (wide.a - shine) + shine, 1.0);
#endif
}
