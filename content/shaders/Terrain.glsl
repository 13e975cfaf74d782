// Blends the grounds of a terrain by its splat maps (game/world/environment/SplatTerrain.h). Where little of a ground lies, its
// lighter parts stay longest: the edges fray like torn paper.
uniform sampler2DArray _Textures;
uniform sampler2D _Splatmap, _Splatmap2;
uniform float _Texture1_Index, _Texture2_Index, _Texture3_Index, _Texture4_Index, _Texture5_Index, _Texture6_Index;
uniform vec4 _Texture1_ST, _Texture2_ST, _Texture3_ST, _Texture4_ST, _Texture5_ST, _Texture6_ST;

void Lay(inout vec4 ground, float weight, vec4 place, float index) {
    vec4 texel = texture(_Textures, vec3(place.xy, index));
    float height = dot(texel.rgb, vec3(0.333));
    float cover = smoothstep(0.35, 0.65, weight + (height - 0.3) * 0.5 * step(0.02, weight));
    ground = mix(ground, texel, cover);
}

vec4 Shade(vec2 source, vec4 color) {
    vec4 first = texture(_Splatmap, source), second = texture(_Splatmap2, source);
    vec4 ground = vec4(0);
#define PLACE(st) vec4(place * st.xy + st.zw, 0, 0)
#ifdef USE_TEXTURE_1
    Lay(ground, first.r, PLACE(_Texture1_ST), _Texture1_Index);
#endif
#ifdef USE_TEXTURE_2
    Lay(ground, first.g, PLACE(_Texture2_ST), _Texture2_Index);
#endif
#ifdef USE_TEXTURE_3
    Lay(ground, first.b, PLACE(_Texture3_ST), _Texture3_Index);
#endif
#ifdef USE_TEXTURE_4
    Lay(ground, first.a, PLACE(_Texture4_ST), _Texture4_Index);
#endif
#ifdef USE_TEXTURE_5
    Lay(ground, second.r, PLACE(_Texture5_ST), _Texture5_Index);
#endif
#ifdef USE_TEXTURE_6
    Lay(ground, second.g, PLACE(_Texture6_ST), _Texture6_Index);
#endif
    return ground * color;
}
